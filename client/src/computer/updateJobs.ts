import { COMPUTER_UPDATE_STAGES, type ComputerUpdate } from '@wemblix/schema/computer';

import { isRetryableError, retryDelayMs } from '../server';
import { createListeners } from '../state';

export type ComputerUpdateAction = ComputerUpdate['action'];
export type ComputerUpdateStage = ComputerUpdate['stage'];

/** The stages of a job. A recovery has no "saving" stage, since it restores the last backup. */
export const computerUpdateStages = (
  action: ComputerUpdateAction,
): readonly ComputerUpdateStage[] =>
  action === 'recover'
    ? COMPUTER_UPDATE_STAGES.filter((stage) => stage !== 'saving')
    : COMPUTER_UPDATE_STAGES;

export const computerUpdateNeedsAttention = ({ status }: Pick<ComputerUpdate, 'status'>): boolean =>
  status === 'failed' || status === 'interrupted';

export interface ComputerUpdatesSnapshot {
  updates: readonly ComputerUpdate[];
  /** The job whose details are open. */
  openId: string | null;
}

interface ComputerUpdatesBackend {
  list(): Promise<readonly ComputerUpdate[]>;
  start(botId: string, action: ComputerUpdateAction): Promise<ComputerUpdate>;
  dismiss(id: string): Promise<unknown>;
}

export interface ComputerUpdates {
  getSnapshot(): ComputerUpdatesSnapshot;
  subscribe(listener: () => void): () => void;
  /** Polls the server's list. Returns a function that stops polling. */
  watch(): () => void;
  open(id: string | null): void;
  /**
   * Opens the details of the new job, unless the user has opened or closed others meanwhile, or left
   * the screen that started it.
   */
  start(
    botId: string,
    action?: ComputerUpdateAction,
    isScreenInFront?: () => boolean,
  ): Promise<void>;
  dismiss(id: string): Promise<void>;
}

const BUSY_DELAY_MS = 1500;
const IDLE_DELAY_MS = 15_000;
const NOTHING: ComputerUpdatesSnapshot = { updates: [], openId: null };

/** Updates and recoveries of computers. They run on the server for minutes. */
export function createComputerUpdates(backend: ComputerUpdatesBackend): ComputerUpdates {
  // Not an observable store: unwatching clears the snapshot without notifying listeners.
  let snapshot = NOTHING;
  const { subscribe, notify } = createListeners();
  const publish = (next: ComputerUpdatesSnapshot) => {
    snapshot = next;
    notify();
  };

  /** Incremented when watching starts or stops, which makes earlier requests stale. */
  let generation = 0;
  /** Incremented by each start and dismissal, which a pending list response doesn't include. */
  let changes = 0;
  /** Incremented when the user opens or closes the details of a job. */
  let taps = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const schedule = (watched: number, delay: number) => {
    clearTimeout(timer);
    timer = setTimeout(() => void readList(watched), delay);
  };

  async function readList(watched: number) {
    const before = changes;
    const { updates, error } = await backend.list().then(
      (updates) => ({ updates, error: undefined }),
      (error: unknown) => ({ updates: undefined, error }),
    );
    if (generation !== watched) return;
    if (updates && changes === before && !isSame(updates, snapshot.updates)) {
      const { openId } = snapshot;
      publish({ updates, openId: updates.some(({ id }) => id === openId) ? openId : null });
    }
    clearTimeout(timer);
    if (updates || isRetryableError(error))
      schedule(
        watched,
        retryDelayMs(error, snapshot.updates.length ? BUSY_DELAY_MS : IDLE_DELAY_MS),
      );
  }

  return {
    getSnapshot: () => snapshot,
    subscribe,
    watch() {
      generation += 1;
      void readList(generation);
      return () => {
        generation += 1;
        clearTimeout(timer);
        snapshot = NOTHING;
      };
    },
    open(openId) {
      taps += 1;
      publish({ ...snapshot, openId });
    },
    async start(botId, action = 'update', isScreenInFront = () => true) {
      const watched = generation;
      const before = taps;
      const started = await backend.start(botId, action);
      if (generation !== watched) return;
      changes += 1;
      const others = snapshot.updates.filter(({ id }) => id !== started.id);
      const opens = taps === before && isScreenInFront();
      publish({ updates: [started, ...others], openId: opens ? started.id : snapshot.openId });
      schedule(watched, BUSY_DELAY_MS);
    },
    async dismiss(id) {
      const watched = generation;
      await backend.dismiss(id);
      if (generation !== watched) return;
      changes += 1;
      publish({
        updates: snapshot.updates.filter((update) => update.id !== id),
        openId: snapshot.openId === id ? null : snapshot.openId,
      });
    },
  };
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);
