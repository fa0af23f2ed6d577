import { t } from '@wemblix/i18n';
import type { ComputerStatus } from '@wemblix/schema/computer';

import { createObservableStore, isSameValue } from '../state';
import { previewPlaceholder } from './computerLabels';
import { isScreenExpired, nextLoadedScreenUrl } from './screenAddress';

/** A bot's request that the user takes over its computer. */
export interface TakeoverRequest {
  recoveryId: string;
  computerId: string;
  runId: string;
}

/** The state of a bot's computer, and of its screen in the app. */
export interface ComputerState {
  status?: ComputerStatus;
  /** The server has returned a URL for the desktop, even if this device can't reach it. */
  hasScreen: boolean;
  /** The URL at which this device reaches the desktop. */
  address?: string;
  /** The URL that the web view has loaded. A newer URL of the same desktop doesn't reload it. */
  page?: string;
  /** Incremented to reload the page. */
  reloads: number;
  /** Why the desktop can't be shown. */
  screenError?: string;
  canRetryScreen: boolean;
  /** Incremented when keyboard input goes to a different page. */
  keyboardSession: number;
  /** The app screen that shows the computer is visible. */
  isWatched: boolean;
  /** The desktop is in full screen. */
  isOpen: boolean;

  /** The takeover request being handled, until the user has control. */
  takeover?: TakeoverRequest;
  actionError?: string;
  bootFailed: boolean;
  isBooting: boolean;
  isOpening: boolean;
  isTakingControl: boolean;
  isSwitching: boolean;
  isReleasing: boolean;
}

const NOTHING_KNOWN: ComputerState = {
  hasScreen: false,
  reloads: 0,
  canRetryScreen: false,
  keyboardSession: 0,
  isWatched: true,
  isOpen: false,
  bootFailed: false,
  isBooting: false,
  isOpening: false,
  isTakingControl: false,
  isSwitching: false,
  isReleasing: false,
};

export const hasControl = ({ status }: ComputerState): boolean =>
  status?.controlHolder === 'user' && status.controlBotId === status.botId;

export const isStarting = ({ isBooting, status }: ComputerState): boolean =>
  isBooting || status?.state === 'booting';

const takeoverFailed = ({ actionError, takeover }: ComputerState): boolean =>
  actionError !== undefined && takeover !== undefined;

/** The step that "Try again" repeats, if any. */
export function stepToRetry(state: ComputerState): 'takeover' | 'boot' | undefined {
  if (isStarting(state)) return undefined;
  if (takeoverFailed(state)) return 'takeover';
  return state.bootFailed || state.status?.state === 'error' ? 'boot' : undefined;
}

const isUnreachable = ({ status, hasScreen, address }: ComputerState): boolean =>
  status?.state === 'running' && hasScreen && !address;

export const offersScreenRetry = (state: ComputerState): boolean =>
  isUnreachable(state) ||
  (state.status?.state === 'running' && state.canRetryScreen && state.screenError !== undefined);

export const screenUnreachableText = () =>
  t('Could not load the desktop. This device cannot reach the screen URL.');

/** The text that is shown in place of the desktop. */
export function screenPlaceholder(state: ComputerState, name: string): string {
  if (state.screenError) return state.screenError;
  if (isUnreachable(state)) return screenUnreachableText();
  return previewPlaceholder(state.status?.state, state.isBooting, name, state.status?.mode);
}

function pageOf(state: ComputerState, loaded: string | undefined): string | undefined {
  const { isWatched, status, screenError, address } = state;
  const mayLoad = isWatched && status?.state === 'running' && screenError === undefined;
  // A URL that expired in the background would only show an error. A new one is being requested.
  if (!loaded && address && isScreenExpired(address)) return undefined;
  // The page is about to change: don't load another one in between.
  if (state.isOpening || state.isReleasing) return mayLoad ? loaded : undefined;
  return nextLoadedScreenUrl(loaded, address, mayLoad);
}

const typedInto = (state: ComputerState) =>
  [state.isOpen, hasControl(state), state.reloads, state.page].join();

/** Stores the state of one computer. Derived fields are updated with each change. */
export function createComputerStore() {
  const store = createObservableStore(NOTHING_KNOWN);
  return {
    getSnapshot: store.getSnapshot,
    subscribe: store.subscribe,
    change(change: Partial<ComputerState>) {
      store.update((current) => {
        const names = Object.keys(change) as (keyof ComputerState)[];
        if (names.every((name) => isSameValue(current[name], change[name]))) return current;
        const next = { ...current, ...change };
        const isSamePage = next.isOpen === current.isOpen && next.reloads === current.reloads;
        next.page = pageOf(next, isSamePage ? current.page : undefined);
        if (typedInto(next) !== typedInto(current)) next.keyboardSession += 1;
        return next;
      });
    },
    clear: () => store.set(NOTHING_KNOWN),
  };
}
export type ComputerStore = ReturnType<typeof createComputerStore>;
