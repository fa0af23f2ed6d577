import type { ComputerStatus } from '@wemblix/schema/computer';

import { isRetryableError } from '../server';
import { serverNow } from '../state';
import { SCREEN_URL_RENEW_MS, screenRenewReadAt } from './screenAddress';

export { SCREEN_URL_RENEW_MS } from './screenAddress';

const POLL_MS = 2000;

export interface ComputerRefreshCallbacks {
  readStatus(): Promise<ComputerStatus>;
  readScreen(attempts: number): Promise<string | undefined>;
  onStatus(status: ComputerStatus): void;
  onScreen(address: string | undefined): void;
  /** Called after each complete refresh. */
  onReady(): void;
  onInitialError(error: unknown): void;
}

interface RefreshOptions {
  screenAttempts?: number;
  /** Polling requests the screen URL only if it may have changed. */
  poll?: boolean;
}

/** An action of the user on the computer. Polling is paused until `finish` is called. */
export interface ComputerAction {
  isActive(): boolean;
  refresh(options?: RefreshOptions): Promise<ComputerStatus | undefined>;
  finish(): void;
}

export interface ComputerRefresh {
  /** Resolves to undefined if a newer refresh or action has started. */
  refresh(options?: RefreshOptions): Promise<ComputerStatus | undefined>;
  /** Makes the next poll request a new screen URL. */
  invalidateScreen(): void;
  isActive(): boolean;
  pause(): void;
  resume(): void;
  beginAction(): ComputerAction;
  start(): void;
  dispose(): void;
}

/** The screen URL may change whenever one of these fields does. */
const screenKeyOf = (status: ComputerStatus): string =>
  [
    status.state,
    status.mode,
    status.kind,
    status.controlHolder,
    status.controlBotId,
    status.screenAvailable,
    status.screenWidth,
    status.screenHeight,
    status.homeRevision,
  ].join('|');

/** Polls the status of one computer, and requests its screen URL when needed. */
export function createComputerRefresh(callbacks: ComputerRefreshCallbacks): ComputerRefresh {
  let active = false;
  let paused = false;
  /** Incremented by everything that makes pending responses stale. */
  let generation = 0;
  /** Incremented on dispose, which deactivates earlier actions. */
  let epoch = 0;
  let actions = 0;
  let inFlight: number | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Describes the last screen URL; undefined if it has to be requested again. */
  let screen: { key: string; renewFrom: number } | undefined;

  const invalidateResponses = () => {
    clearTimeout(timer);
    generation += 1;
    return generation;
  };
  const ignore = () => undefined;

  const schedulePoll = () => {
    clearTimeout(timer);
    if (!active || paused || actions > 0 || inFlight === generation) return;
    timer = setTimeout(() => refresh({ poll: true }).catch(ignore), POLL_MS);
  };

  async function readScreen(key: string, attempts: number, isCurrent: () => boolean) {
    try {
      const address = await callbacks.readScreen(attempts);
      if (!isCurrent()) return;
      screen = { key, renewFrom: screenRenewReadAt(address, serverNow()) };
      callbacks.onScreen(address);
    } catch {
      // The computer may have no screen yet. The next poll retries.
    }
  }

  async function refresh({ screenAttempts = 1, poll = false }: RefreshOptions = {}) {
    if (!active) return undefined;
    const own = invalidateResponses();
    inFlight = own;
    const isCurrent = () => active && generation === own;
    let keepsPolling = true;
    try {
      const status = await callbacks.readStatus();
      if (!isCurrent()) return undefined;
      callbacks.onStatus(status);
      const key = screenKeyOf(status);
      const isFresh = screen?.key === key && serverNow() - screen.renewFrom < SCREEN_URL_RENEW_MS;
      if (!poll || !isFresh) await readScreen(key, screenAttempts, isCurrent);
      if (!isCurrent()) return undefined;
      callbacks.onReady();
      return status;
    } catch (error) {
      if (!isCurrent()) return undefined;
      keepsPolling = isRetryableError(error);
      throw error;
    } finally {
      if (inFlight === own) inFlight = undefined;
      if (keepsPolling && isCurrent()) schedulePoll();
    }
  }

  return {
    refresh,
    invalidateScreen() {
      screen = undefined;
    },
    isActive: () => active,
    pause() {
      paused = true;
      invalidateResponses();
    },
    resume() {
      if (!active || !paused) return;
      paused = false;
      if (actions === 0) refresh().catch(ignore);
    },
    beginAction() {
      const begun = epoch;
      const wasActive = active;
      let isFinished = false;
      if (active) {
        actions += 1;
        invalidateResponses();
      }
      const isActive = () => wasActive && active && epoch === begun;
      return {
        isActive,
        refresh: async (options) => (isActive() && !isFinished ? refresh(options) : undefined),
        finish() {
          if (isFinished) return;
          isFinished = true;
          if (!isActive()) return;
          actions -= 1;
          schedulePoll();
        },
      };
    },
    start() {
      active = true;
      paused = false;
      const first = refresh();
      const own = generation;
      first.catch((error) => {
        if (!active || generation !== own) return;
        callbacks.onInitialError(error);
        callbacks.onReady();
      });
    },
    dispose() {
      active = false;
      paused = false;
      epoch += 1;
      actions = 0;
      screen = undefined;
      invalidateResponses();
    },
  };
}
