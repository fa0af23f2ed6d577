import { t } from '@wemblix/i18n';

import { abortableDelay } from '../server';
import { type ComputerStore, screenUnreachableText } from './computerState';
import {
  type ComputerKeyboardBridge,
  computerKeyboardScript,
  createComputerKeyboardBridge,
  isComputerKeyboardReadyMessage,
  type KeyboardCommand,
} from './keyboardCommands';
import type { ComputerRefresh } from './refreshController';
import { isProxiedScreenPage, screenPageStatus, screenStreamKey } from './screenAddress';
import {
  createScreenReconnect,
  SCREEN_RECONNECT_DELAY_MS,
  type ScreenPageState,
  screenProbeUrl,
  waitForScreenPage,
} from './screenReconnect';

/** Connects the app with the page of the desktop. */
export interface ScreenConnection {
  loadStarted(): void;
  loadFailed(): void;
  hearState(state: ScreenPageState): void;
  /** Handles any other message. Returns the scripts to inject into the page. */
  hear(message: string): string[];
  /** Returns the scripts to inject into the page; none until it accepts keys. */
  type(command: KeyboardCommand): string[];
  /** Refreshes the status of the computer, then reloads the page. */
  reload(): Promise<void>;
  /** Stops waiting for a disconnected page. */
  stop(): void;
}

export function createScreenConnection(
  store: ComputerStore,
  refresh: ComputerRefresh,
): ScreenConnection {
  const reconnect = createScreenReconnect();
  let pendingReload: AbortController | undefined;
  let reloading: Promise<void> | undefined;
  let keyboard: { session: number; bridge: ComputerKeyboardBridge } | undefined;

  /** Input for one page is never sent to the next one. */
  function currentBridge() {
    const { keyboardSession: session } = store.getSnapshot();
    if (keyboard?.session !== session)
      keyboard = { session, bridge: createComputerKeyboardBridge() };
    return keyboard.bridge;
  }

  const stop = () => {
    pendingReload?.abort();
    pendingReload = undefined;
  };
  const reload = () => {
    reloading ??= refresh
      .refresh()
      .catch(() => undefined)
      .then(() => {
        reloading = undefined;
        if (!refresh.isActive()) return;
        const { reloads } = store.getSnapshot();
        store.change({ reloads: reloads + 1, screenError: undefined, canRetryScreen: false });
      });
    return reloading;
  };

  const probe = (address: string | undefined) => async (signal: AbortSignal) =>
    address && isProxiedScreenPage(address)
      ? screenPageStatus(screenProbeUrl(address), undefined, signal)
      : 200;

  async function reloadWhenReachable() {
    stop();
    const { page, address } = store.getSnapshot();
    const waiting = new AbortController();
    pendingReload = waiting;
    await abortableDelay(SCREEN_RECONNECT_DELAY_MS, waiting.signal);
    const outcome = await waitForScreenPage(probe(page ?? address), { signal: waiting.signal });
    // A page may refuse because its URL has expired: the reload requests a new one.
    if (outcome !== 'cancelled') await reload();
  }

  const place = () => {
    const { isOpen, isWatched, address } = store.getSnapshot();
    return [isOpen, isWatched, address && screenStreamKey(address)].join();
  };
  let lastPlace = place();
  store.subscribe(() => {
    if (place() === lastPlace) return;
    lastPlace = place();
    stop();
  });

  return {
    loadStarted() {
      reconnect.loaded();
      // After a reload, the page accepts keys only once it reports so again.
      if (currentBridge().isReady()) keyboard = undefined;
    },
    loadFailed() {
      refresh.invalidateScreen();
      store.change({ screenError: screenUnreachableText(), canRetryScreen: true });
    },
    hearState(state) {
      const next = reconnect.report(state);
      if (next === 'reconnect') void reloadWhenReachable();
      else if (next === 'none') store.change({ screenError: undefined, canRetryScreen: false });
      else
        store.change({
          canRetryScreen: true,
          screenError:
            state === 'failed'
              ? t('Could not connect to the computer screen')
              : t('The screen connection closed.'),
        });
    },
    hear(message) {
      const { keyboardSession } = store.getSnapshot();
      if (!isComputerKeyboardReadyMessage(message, String(keyboardSession))) return [];
      return currentBridge().ready().map(computerKeyboardScript);
    },
    type: (command) => currentBridge().push(command).map(computerKeyboardScript),
    reload,
    stop,
  };
}
