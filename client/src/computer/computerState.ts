import { t } from '@wemblix/i18n';
import type { ComputerStatus } from '@wemblix/schema/computer';

import { createObservableStore, isSameValue } from '../state';
import { previewPlaceholder } from './computerLabels';
import { isScreenExpired, nextLoadedScreenUrl } from './screenAddress';

/** A bot waits for the user to take over: which run on which computer. */
export interface TakeoverRequest {
  recoveryId: string;
  computerId: string;
  runId: string;
}

/** What is known of a bot's computer, and what its user is doing with it. */
export interface ComputerState {
  status?: ComputerStatus;
  /** The server has named an address for the desktop, though this device may not reach it. */
  hasScreen: boolean;
  /** Under which this device reaches the desktop. */
  address?: string;
  /** The address that the view has loaded: newer ones of the same desktop don't interrupt it. */
  page?: string;
  /** Counts how often the page was loaded anew. */
  reloads: number;
  /** Why there is no desktop to see. */
  screenError?: string;
  canRetryScreen: boolean;
  /** Changes whenever keys go to another page than before. */
  keyboardSession: number;
  /** Whether the user can see the screen of the app that this is for. */
  isWatched: boolean;
  /** The desktop fills the window. */
  isOpen: boolean;

  /** The request that the user follows, until control is theirs. */
  takeover?: TakeoverRequest;
  actionError?: string;
  bootFailed: boolean;
  isBooting: boolean;
  isOpening: boolean;
  isTakingControl: boolean;
  isSwitching: boolean;
  isReleasing: boolean;
  isCleaningUp: boolean;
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
  isCleaningUp: false,
};

export const hasControl = ({ status }: ComputerState): boolean =>
  status?.controlHolder === 'user' && status.controlBotId === status.botId;

export const isStarting = ({ isBooting, status }: ComputerState): boolean =>
  isBooting || status?.state === 'booting';

const takeoverFailed = ({ actionError, takeover }: ComputerState): boolean =>
  actionError !== undefined && takeover !== undefined;

/** Which step "Try again" repeats, if there is anything to repeat. */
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

/** What stands in the place of the desktop. */
export function screenPlaceholder(state: ComputerState, name: string): string {
  if (state.screenError) return state.screenError;
  if (isUnreachable(state)) return screenUnreachableText();
  return previewPlaceholder(state.status?.state, state.isBooting, name, state.status?.mode);
}

function pageOf(state: ComputerState, loaded: string | undefined): string | undefined {
  const { isWatched, status, screenError, address } = state;
  const mayLoad = isWatched && status?.state === 'running' && screenError === undefined;
  // An address that ended while nobody looked would only show an error: a new one is on its way.
  if (!loaded && address && isScreenExpired(address)) return undefined;
  // Another page is about to take the place of this one: none comes in between.
  if (state.isOpening || state.isReleasing) return mayLoad ? loaded : undefined;
  return nextLoadedScreenUrl(loaded, address, mayLoad);
}

const typedInto = (state: ComputerState) =>
  [state.isOpen, hasControl(state), state.reloads, state.page].join();

/** Keeps the state of one computer. What follows from a change is part of the same change. */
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
