import { isModelRequiredSendError } from '@wemblix/client/runs';
import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';

import type { OutboxScope, UnsentSend } from './unsentSend';

// The messages of the outbox, in the order in which they were sent, and their copy on the disk. A
// message is sent all the same when the disk fails; it lasts until the app ends then.

/** Messages that wait at the same time. */
export const OUTBOX_MAX_ENTRIES = 20;

/** Where messages wait while the app is closed. Any of these may fail. */
export interface OutboxDisk {
  /** Stores the attachments of a message; gives it without their contents, or null for want of room. */
  admit(entry: UnsentSend): UnsentSend | null;
  /** Makes these the messages that the next start finds. */
  save(entries: readonly UnsentSend[]): void;
  /** The messages of one scope, or of all. */
  load(scope?: OutboxScope): UnsentSend[];
  /** The message with the contents of the attachments that the server doesn't have yet. */
  hydrate(entry: UnsentSend): Promise<UnsentSend>;
  /** Deletes the attachments of a message. */
  forget(clientNonce: string): void;
  clear(): void;
}

/** Accepted ones only wait to be seen. */
export const isWaiting = ({ acceptedSeq }: UnsentSend): boolean => acceptedSeq === undefined;

export function createSendList(disk: OutboxDisk) {
  /** All of one session: the list is emptied when that ends. */
  const sends = createObservableStore<readonly UnsentSend[]>([]);
  const all = sends.getSnapshot;
  let isRestored = false;
  let isDiskUsable = true;
  let isClearPending = false;
  const memoryOnly = new Set<string>();
  /** The attachments of these are deleted as soon as the stored list is without them. */
  const toForget = new Set<string>();

  function tryDisk<Result, Fallback>(use: () => Result, fallback: Fallback): Result | Fallback {
    try {
      return use();
    } catch (error) {
      console.warn('Outbox storage unavailable', error);
      return fallback;
    }
  }

  function clearDisk() {
    isClearPending = !tryDisk(() => {
      disk.clear();
      return true;
    }, false);
  }

  function isDiskReady(): boolean {
    if (isClearPending) clearDisk();
    return isDiskUsable && !isClearPending;
  }

  /** False when the next start would not find these messages. */
  const save = (entries: readonly UnsentSend[]): boolean =>
    isDiskReady() &&
    tryDisk(() => {
      const stored = entries.filter(
        (entry) => isWaiting(entry) && !memoryOnly.has(entry.clientNonce),
      );
      disk.save(stored);
      for (const clientNonce of toForget) {
        toForget.delete(clientNonce);
        if (!stored.some((entry) => entry.clientNonce === clientNonce)) disk.forget(clientNonce);
      }
      return true;
    }, false);

  function change(entries: readonly UnsentSend[]) {
    save(entries);
    sends.set(entries);
  }

  /** The message as it is stored from now on; undefined when the disk failed. */
  function store(entry: UnsentSend): UnsentSend | undefined {
    if (!isDiskReady()) return undefined;
    const admitted = tryDisk(() => disk.admit(entry), undefined);
    if (admitted === null) throw tooMany();
    return admitted && save([...all(), admitted]) ? admitted : undefined;
  }

  const find = (clientNonce: string) => all().find((entry) => entry.clientNonce === clientNonce);

  return {
    all,
    subscribe: sends.subscribe,
    find,
    isRestored: () => isRestored,

    /** What has not gone out; until a session restores its own messages, whatever is on the disk. */
    waiting: () => (isRestored ? all().filter(isWaiting) : tryDisk(() => disk.load(), [])),

    /** Reads what an earlier run of the app has left, once in a session. */
    restore(scope: OutboxScope) {
      if (isRestored) return;
      const stored = tryDisk(() => disk.load(scope), null);
      // What could not be read must not be written over: the next start may read it.
      isDiskUsable = stored !== null;
      isRestored = true;
      change((stored ?? []).map(withoutOutdatedRefusal));
    },

    clear() {
      memoryOnly.clear();
      toForget.clear();
      isDiskUsable = true;
      clearDisk();
      // Files that could not be deleted must not be read back either.
      isRestored = isClearPending;
      sends.set([]);
    },

    /** Gives the message as it is in the list. Fails when there is no room for it. */
    add(entry: UnsentSend): UnsentSend {
      if (all().filter(isWaiting).length >= OUTBOX_MAX_ENTRIES) throw tooMany();
      // Frees the room of messages that are gone.
      if (toForget.size > 0) save(all());
      const stored = store(entry);
      if (!stored) {
        memoryOnly.add(entry.clientNonce);
        toForget.add(entry.clientNonce);
      }
      sends.set([...all(), stored ?? entry]);
      return stored ?? entry;
    },

    /** Does nothing for a message that is gone, such as one of an earlier session. */
    update(clientNonce: string, changes: Partial<UnsentSend>) {
      const entry = find(clientNonce);
      if (entry) change(all().map((other) => (other === entry ? { ...entry, ...changes } : other)));
    },

    remove(isGone: (entry: UnsentSend) => boolean) {
      const gone = all().filter(isGone);
      if (gone.length === 0) return;
      for (const { clientNonce } of gone) toForget.add(clientNonce);
      change(all().filter((entry) => !gone.includes(entry)));
    },

    /** The message with the contents of its attachments. */
    whole: async (entry: UnsentSend): Promise<UnsentSend> =>
      memoryOnly.has(entry.clientNonce) ? entry : disk.hydrate(entry),
  };
}

const tooMany = () => new Error(t('Too many unsent messages'));

/** Earlier versions took a missing model for a refusal; once there is one, the message can go out. */
const withoutOutdatedRefusal = (entry: UnsentSend): UnsentSend =>
  entry.state === 'refused' && isModelRequiredSendError(entry.errorTemplate || entry.error)
    ? { ...entry, state: 'failed' }
    : entry;
