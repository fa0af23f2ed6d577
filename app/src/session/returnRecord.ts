import { createSerialQueue } from '@wemblix/client/state';

import { readStored, writeStored } from '../platform/secureStore';
import { loadApiBase } from './changeServer';
import { captureUser } from './requestScope';
import { currentApiBase } from './serverAddress';
import { RETURN_RECORD, sessionReady } from './sessionToken';

// Some flows lead out of the app: to a mail with a code, or to a browser. Android may end the app
// meanwhile, so they store here how to continue. All of them share one record, which is deleted
// when the user or the server changes.

interface Entry {
  value: unknown;
  server: string;
  time: number;
}

const MINUTE_MS = 60_000;

const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

async function readEntries(): Promise<Record<string, Entry>> {
  try {
    return Object(JSON.parse((await readStored(RETURN_RECORD)) || '{}'));
  } catch {
    return {};
  }
}

/** `flow` identifies what to continue. None of the functions reject. */
export function returnRecord<Value>(flow: string, { minutes = 10 } = {}) {
  const isValid = (entry?: Entry) =>
    entry?.server === currentApiBase() && Math.abs(Date.now() - entry.time) < minutes * MINUTE_MS;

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
    save: (value: Value) => replace({ value, server: currentApiBase(), time: Date.now() }),
    forget: () => replace(),
    /** Resolves to undefined if nothing was saved, or too long ago. */
    async load(): Promise<Value | undefined> {
      await loadApiBase();
      // Until then, the record of the previous user can still exist.
      await sessionReady();
      const isSameUser = captureUser();
      const { [flow]: entry } = await inTurn(readEntries);
      return isSameUser() && isValid(entry) ? (entry?.value as Value) : undefined;
    },
  };
}
