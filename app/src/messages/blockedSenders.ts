import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import { senderBlockKey } from '@wemblix/schema/thread';
import { useSyncExternalStore } from 'react';

import { askInAlert, showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { rpcIn } from '../server/spaceCall';
import { registerUserCache } from '../session/sessionHooks';

// Senders from external chat apps can be blocked: the app then hides their messages.

/** State of one session. A request that outlives its session updates only the old record. */
interface BlockedSenders {
  keys: ReadonlySet<string>;
  /** The pending or successful request for the server's list. */
  load?: Promise<void>;
}

let current: BlockedSenders = { keys: new Set() };
const changes = createObservableStore(0);

// Subscribers aren't notified: rerendered messages would send a request without a session.
registerUserCache(() => {
  current = { keys: new Set() };
});

function change(record: BlockedSenders, keys: Iterable<string>) {
  record.keys = new Set(keys);
  changes.update((count) => count + 1);
}

const add = (record: BlockedSenders, keys: readonly string[]) =>
  change(record, [...record.keys, ...keys]);

async function load(record: BlockedSenders) {
  const { blocks } = await rpc('safety/blocks');
  const senders = blocks.filter(({ targetKind }) => targetKind === 'sender');
  add(
    record,
    senders.map(({ targetKey }) => targetKey),
  );
}

/** Loads the list once. After an error, the next rendered message retries. */
export function ensureBlockedSendersLoaded(): void {
  const record = current;
  record.load ??= load(record).catch(() => {
    record.load = undefined;
  });
}

export const useBlockedSenders = (): ReadonlySet<string> =>
  useSyncExternalStore(changes.subscribe, () => current.keys);

export const useSenderBlocked = (provider: string, fromAddress: string): boolean =>
  useBlockedSenders().has(senderBlockKey(provider, fromAddress));

/** Blocks the sender of a message, and offers to undo that. `spaceId` is the space of the message. */
export async function blockChannelSender(
  provider: string,
  fromAddress: string,
  spaceId?: string | null,
): Promise<void> {
  const record = current;
  const targetId = senderBlockKey(provider, fromAddress);
  const target = { targetKind: 'sender', targetId } as const;
  const call = rpcIn(spaceId);
  const isBlocked = () => record.keys.has(targetId);
  try {
    await call('safety/block', target);
    add(record, [targetId]);
  } catch {
    // Maybe only the response was lost: check the server's list.
    await load(record).catch(() => {});
  }
  if (!isBlocked()) return showAlert(t('Could not update the block'));
  while (isBlocked() && (await offerUndo()))
    try {
      await call('safety/unblock', target);
      change(
        record,
        [...record.keys].filter((key) => key !== targetId),
      );
    } catch {
      await showAlert(t('Could not update the block'));
    }
}

const offerUndo = () =>
  askInAlert({
    title: t('Blocked.'),
    buttons: [
      { text: t('Undo'), answer: true },
      { text: 'OK', answer: false },
    ],
  });
