import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import { senderBlockKey } from '@wemblix/schema/thread';
import { useSyncExternalStore } from 'react';

import { showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { rpcIn } from '../server/spaceCall';
import { registerSessionDiskCache } from '../session/sessionHooks';

// Whoever writes from an outside chat app can be blocked: the app then shows nothing of theirs.

/** What one session knows. A request of an earlier session ends in the record that it began with. */
interface BlockedSenders {
  keys: ReadonlySet<string>;
  /** Set while the server's list is on its way, and once it is there. */
  load?: Promise<void>;
}

let current: BlockedSenders = { keys: new Set() };
const changes = createObservableStore(0);

// Nobody is told: to draw messages while the session ends would ask the server without one.
registerSessionDiskCache(() => {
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

/** Asks the server once; after a failure, whoever draws a message next asks again. */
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

/** Blocks whoever wrote from this address; the message lies in the given space. */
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
    // Only the reply may be lost: the server's list tells.
    await load(record).catch(() => {});
  }
  const isBlocked = record.keys.has(targetId);
  await showAlert(t(isBlocked ? 'Blocked.' : 'Could not update the block'));
}
