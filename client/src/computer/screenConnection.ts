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

/** What the app and the page of the desktop have to say to each other. */
export interface ScreenConnection {
  /** The page begins to load. */
  loadStarted(): void;
  loadFailed(): void;
  hearState(state: ScreenPageState): void;
  /** Any other message. Gives the scripts to run in the page now. */
  hear(message: string): string[];
  /** Gives the scripts to run in the page now: none while it can't take keys yet. */
  type(command: KeyboardCommand): string[];
  /** Asks the server how things stand, then loads the page anew. */
  reload(): Promise<void>;
  /** Gives up bringing back a page that dropped. */
  stop(): void;
}

export function createScreenConnection(
  store: ComputerStore,
  refresh: ComputerRefresh,
): ScreenConnection {
  const reconnect = createScreenReconnect();
  let comingBack: AbortController | undefined;
  let reloading: Promise<void> | undefined;
  let keyboard: { session: number; bridge: ComputerKeyboardBridge } | undefined;

  /** What was typed into one page never goes to the next. */
  function currentBridge() {
    const { keyboardSession: session } = store.getSnapshot();
    if (keyboard?.session !== session)
      keyboard = { session, bridge: createComputerKeyboardBridge() };
    return keyboard.bridge;
  }

  const stop = () => {
    comingBack?.abort();
    comingBack = undefined;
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

  async function comeBack() {
    stop();
    const { page, address } = store.getSnapshot();
    const waiting = new AbortController();
    comingBack = waiting;
    await abortableDelay(SCREEN_RECONNECT_DELAY_MS, waiting.signal);
    const outcome = await waitForScreenPage(probe(page ?? address), { signal: waiting.signal });
    // A page that refuses may do so because of its address: the reload brings a new one.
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
      // A page that loads itself anew can't take keys until it says so again.
      if (currentBridge().isReady()) keyboard = undefined;
    },
    loadFailed() {
      refresh.invalidateScreen();
      store.change({ screenError: screenUnreachableText(), canRetryScreen: true });
    },
    hearState(state) {
      const next = reconnect.report(state);
      if (next === 'reconnect') void comeBack();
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
