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
  /** A refresh has ended: what can be known of the computer is known. */
  onReady(): void;
  onInitialError(error: unknown): void;
}

interface RefreshOptions {
  screenAttempts?: number;
  /** A poll asks for the address of the screen only when it may have changed. */
  poll?: boolean;
}

/** What the user does with the computer. Until it is finished, no poll reports an older state. */
export interface ComputerAction {
  isActive(): boolean;
  refresh(options?: RefreshOptions): Promise<ComputerStatus | undefined>;
  finish(): void;
}

export interface ComputerRefresh {
  /** Gives nothing when something newer has overtaken it. */
  refresh(options?: RefreshOptions): Promise<ComputerStatus | undefined>;
  /** The next poll asks for a new address. */
  invalidateScreen(): void;
  isActive(): boolean;
  pause(): void;
  resume(): void;
  beginAction(): ComputerAction;
  start(): void;
  dispose(): void;
}

/** The address may be another one as soon as one of these changes. */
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

/** Follows one computer: its status every two seconds, and the address of its screen when needed. */
export function createComputerRefresh(callbacks: ComputerRefreshCallbacks): ComputerRefresh {
  let active = false;
  let paused = false;
  /** Moves with all that makes an answer on its way outdated. */
  let generation = 0;
  /** Moves with every disposal: actions begun before have no more say. */
  let epoch = 0;
  let actions = 0;
  let inFlight: number | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Of the last address that was read; absent when it can't be relied on. */
  let screen: { key: string; renewFrom: number } | undefined;

  const overtake = () => {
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
      // The computer may have no screen yet: the next poll asks again.
    }
  }

  async function refresh({ screenAttempts = 1, poll = false }: RefreshOptions = {}) {
    if (!active) return undefined;
    const own = overtake();
    inFlight = own;
    const isCurrent = () => active && generation === own;
    let goesOn = true;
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
      goesOn = isRetryableError(error);
      throw error;
    } finally {
      if (inFlight === own) inFlight = undefined;
      if (goesOn && isCurrent()) schedulePoll();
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
      overtake();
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
        overtake();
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
      overtake();
    },
  };
}
