import { isModelRequiredSendError } from '@wemblix/client/runs';
import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';

import type { OutboxScope, UnsentSend } from './unsentSend';

// The messages of the outbox in order, and their copy on disk. If writing fails, messages are still
// sent, but are lost when the app is terminated.

export const OUTBOX_MAX_ENTRIES = 20;

/** Persistent storage of the messages. All functions may throw. */
export interface OutboxDisk {
  /**
   * Stores the attachments of a message. Returns it without their contents, or null if it is too
   * large.
   */
  admit(entry: UnsentSend): UnsentSend | null;
  save(entries: readonly UnsentSend[]): void;
  /** Returns the messages of one scope, or all. */
  load(scope?: OutboxScope): UnsentSend[];
  /** Adds the contents of the attachments that are not uploaded yet. */
  hydrate(entry: UnsentSend): Promise<UnsentSend>;
  forget(clientNonce: string): void;
  clear(): void;
}

/** Accepted messages only remain until the conversation shows them. */
export const isWaiting = ({ acceptedSeq }: UnsentSend): boolean => acceptedSeq === undefined;

export function createSendList(disk: OutboxDisk) {
  /** Messages of the current session. */
  const sends = createObservableStore<readonly UnsentSend[]>([]);
  const all = sends.getSnapshot;
  let isRestored = false;
  let isDiskUsable = true;
  let isClearPending = false;
  /** Messages that could not be stored. */
  const memoryOnly = new Set<string>();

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

  function change(entries: readonly UnsentSend[]) {
    const isStored = (entry: UnsentSend) => isWaiting(entry) && !memoryOnly.has(entry.clientNonce);
    if (isDiskReady()) tryDisk(() => disk.save(entries.filter(isStored)), undefined);
    sends.set(entries);
  }

  /** Returns the stored form of the message, or null if it is too large. */
  function store(entry: UnsentSend): UnsentSend | null {
    const stored = isDiskReady() ? tryDisk(() => disk.admit(entry), undefined) : undefined;
    if (stored) memoryOnly.delete(entry.clientNonce);
    else memoryOnly.add(entry.clientNonce);
    return stored === undefined ? entry : stored;
  }

  const find = (clientNonce: string) => all().find((entry) => entry.clientNonce === clientNonce);

  return {
    all,
    subscribe: sends.subscribe,
    find,
    isRestored: () => isRestored,

    /** Unsent messages; before `restore`, all that are stored. */
    waiting: () => (isRestored ? all().filter(isWaiting) : tryDisk(() => disk.load(), [])),

    /** Loads the messages of an earlier run, once per session. */
    restore(scope: OutboxScope) {
      if (isRestored) return;
      const stored = tryDisk(() => disk.load(scope), null);
      // Don't overwrite what can't be read: the next start may be able to.
      isDiskUsable = stored !== null;
      isRestored = true;
      change((stored ?? []).map(withoutOutdatedRefusal));
    },

    clear() {
      memoryOnly.clear();
      isDiskUsable = true;
      clearDisk();
      // If deleting has failed, the stored messages must not be restored.
      isRestored = isClearPending;
      sends.set([]);
    },

    /** Returns the message as added. Throws if the queue is full. */
    add(entry: UnsentSend): UnsentSend {
      if (all().filter(isWaiting).length >= OUTBOX_MAX_ENTRIES) throw tooMany();
      const stored = store(entry);
      if (!stored) throw tooMany();
      change([...all(), stored]);
      return stored;
    },

    /** Ignores messages that have been removed. */
    update(clientNonce: string, changes: Partial<UnsentSend>) {
      const entry = find(clientNonce);
      if (!entry) return;
      // There may be enough space now: the composer has deleted its copies of the files.
      const isRetried = changes.state === 'queued' && memoryOnly.has(clientNonce);
      const stored = isRetried ? (store(entry) ?? entry) : entry;
      change(all().map((other) => (other === entry ? { ...stored, ...changes } : other)));
    },

    remove(isGone: (entry: UnsentSend) => boolean) {
      const gone = all().filter(isGone);
      if (gone.length === 0) return;
      change(all().filter((entry) => !gone.includes(entry)));
      // Even if the list can't be written: without its files, a message isn't restored.
      if (!isDiskReady()) return;
      for (const { clientNonce } of gone) tryDisk(() => disk.forget(clientNonce), undefined);
    },

    /** Returns the message with the contents of its attachments. */
    whole: async (entry: UnsentSend): Promise<UnsentSend> =>
      memoryOnly.has(entry.clientNonce) ? entry : disk.hydrate(entry),
  };
}

const tooMany = () => new Error(t('Too many unsent messages'));

/** Earlier versions marked a missing model as "refused". Such a message can be retried. */
const withoutOutdatedRefusal = (entry: UnsentSend): UnsentSend =>
  entry.state === 'refused' && isModelRequiredSendError(entry.errorTemplate || entry.error)
    ? { ...entry, state: 'failed' }
    : entry;
