import { createSerialQueue } from '@wemblix/client/state';

import { readStored, writeStored } from '../platform/secureStore';
import { loadApiBase } from './changeServer';
import { captureUser } from './requestScope';
import { currentApiBase } from './serverAddress';
import { RETURN_RECORD, sessionReady } from './sessionToken';

// Android may end the app as soon as the user looks at a mail or a browser. Flows that lead there
// store here how to continue, and editors their unsaved text. All of them share one record, which
// is deleted when the user or the server changes.

interface Entry {
  value: unknown;
  server: string;
  time: number;
  minutes: number;
}

const MINUTE_MS = 60_000;

const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

const isRecent = ({ time, minutes }: Entry) => Math.abs(Date.now() - time) < minutes * MINUTE_MS;

type Entries = Record<string, Entry>;

/** Rejects if the device can't be read: a change would then delete all other entries. */
async function readEntries(): Promise<Entries> {
  // Until then, the record of the previous user can still exist.
  await sessionReady();
  const entries: Entries = JSON.parse((await readStored(RETURN_RECORD)) || '{}');
  return Object.fromEntries(Object.entries(entries).filter(([, entry]) => isRecent(entry)));
}

/** `flow` identifies what to continue. None of the functions reject. */
export function returnRecord<Value>(flow: string, { minutes = 10 } = {}) {
  const replace = (entry?: Entry): Promise<void> => {
    const isSameUser = captureUser();
    return inTurn(async () => {
      const { [flow]: known, ...others } = await readEntries();
      if (!isSameUser() || !(entry || known)) return;
      await writeStored(
        RETURN_RECORD,
        JSON.stringify(entry ? { ...others, [flow]: entry } : others),
      );
    }).catch(() => {});
  };

  return {
    save: (value: Value) => replace({ value, server: currentApiBase(), time: Date.now(), minutes }),
    forget: () => replace(),
    /** Resolves to undefined if nothing was saved, or too long ago. */
    async load(): Promise<Value | undefined> {
      await loadApiBase();
      const isSameUser = captureUser();
      const { [flow]: entry } = await inTurn(readEntries).catch((): Entries => ({}));
      const isValid = isSameUser() && entry?.server === currentApiBase();
      return isValid ? (entry.value as Value) : undefined;
    },
  };
}
