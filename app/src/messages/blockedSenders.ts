import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import { senderBlockKey } from '@wemblix/schema/thread';
import { useSyncExternalStore } from 'react';

import { showAlert } from '../platform/alerts';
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

function add(record: BlockedSenders, keys: readonly string[]) {
  record.keys = new Set([...record.keys, ...keys]);
  changes.update((count) => count + 1);
}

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

/** Blocks the sender of a message. `spaceId` is the space of the message. */
export async function blockChannelSender(
  provider: string,
  fromAddress: string,
  spaceId?: string | null,
): Promise<void> {
  const record = current;
  const targetId = senderBlockKey(provider, fromAddress);
  try {
    await rpcIn(spaceId)('safety/block', { targetKind: 'sender', targetId });
    add(record, [targetId]);
  } catch {
    // Maybe only the response was lost: check the server's list.
    await load(record).catch(() => {});
  }
  const isBlocked = record.keys.has(targetId);
  await showAlert(t(isBlocked ? 'Blocked.' : 'Could not update the block'));
}
