import { t } from '@wemblix/i18n';
import type { ComputerMode } from '@wemblix/schema/bots';
import type { ComputerReleaseReason, ComputerStatus } from '@wemblix/schema/computer';
import type { ProcedureInput, ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

import { computerBootErrorDetail, errorText, isOfflineText, isRetryableError } from '../server';
import { newClientId } from '../text';
import { createComputerStore, hasControl, type TakeoverRequest } from './computerState';
import { COMPUTER_LIFECYCLE_TIMEOUT_MS } from './lifecycle';
import { createComputerRefresh } from './refreshController';
import {
  embeddableScreenUrl,
  readScreenUrl,
  SCREEN_URL_OPEN_ATTEMPTS,
  screenStreamKey,
} from './screenAddress';
import { createScreenConnection } from './screenConnection';

type ComputerProcedure =
  Extract<ProcedureName, `computer/${string}`> | 'bots/setComputer' | 'threads/send';

/** Sends a request in the space of the bot. */
export type ComputerCall = <Name extends ComputerProcedure>(
  procedure: Name,
  input: ProcedureInput<Name>,
  options?: { timeoutMs?: number },
) => Promise<ProcedureReply<Name>>;

interface ComputerSessionOptions {
  botId: string;
  call: ComputerCall;
  apiBase: () => string;
  /** Ids of the takeover requests that were already handled, by any session. */
  followedRequests: Set<string>;
}

interface BootOptions {
  takeControl?: boolean;
  showProgress?: boolean;
  /** Boots the computer even if it seems to be running. */
  force?: boolean;
}

const isTimeout = (error: unknown) => Object(error).name === 'TimeoutError';

const streamOf = (address: string | undefined) => address && screenStreamKey(address);

/** The state and the actions of one bot's computer screen, while it is open. */
export function createComputerSession(options: ComputerSessionOptions) {
  const { botId, call, apiBase, followedRequests } = options;
  const store = createComputerStore();
  const { getSnapshot, change } = store;
  const slow = { timeoutMs: COMPUTER_LIFECYCLE_TIMEOUT_MS };

  let isReady = false;
  /** The computer is booted automatically only once. */
  let hasBooted = false;
  let requested: TakeoverRequest | undefined;
  /** False once the user has closed the full window, even if it is still being opened. */
  let isWindowWanted = false;
  /** Kept for a retry, which makes the clean-up request idempotent. */
  let cleanUpNonce: string | undefined;

  const refresh = createComputerRefresh({
    readStatus: () => call('computer/status', { botId }),
    readScreen: (attempts) =>
      readScreenUrl(() => call('computer/screenUrl', { botId }), { attempts }),
    onStatus(status) {
      const { actionError, takeover } = getSnapshot();
      // A failed takeover can still be retried, so its error stays.
      const isOutdated = !takeover && isOfflineText(actionError);
      change({
        status,
        ...(status.state === 'running' && { bootFailed: false }),
        ...(isOutdated && { actionError: undefined }),
      });
    },
    onScreen(named) {
      const address = embeddableScreenUrl(named, apiBase());
      const isOther = streamOf(address) !== streamOf(getSnapshot().address);
      change({
        address,
        hasScreen: named !== undefined,
        ...(isOther && { screenError: undefined, canRetryScreen: false }),
      });
    },
    onReady() {
      isReady = true;
      bootAutomatically();
    },
    onInitialError: (error) => change({ actionError: errorText(error) }),
  });
  const connection = createScreenConnection(store, refresh);

  /** Resolves to true once the computer is running and, if requested, under the user's control. */
  async function boot({ takeControl, showProgress, force }: BootOptions): Promise<boolean> {
    if (!refresh.isActive()) return false;
    const action = refresh.beginAction();
    const { status, hasScreen, takeover } = getSnapshot();
    const needsBoot = !takeover && (force || status?.state !== 'running' || !hasScreen);
    const showsProgress = needsBoot && showProgress;
    change({
      bootFailed: false,
      ...(takeControl && { isTakingControl: true }),
      ...(showsProgress && { isBooting: true, actionError: undefined }),
    });
    let isBooting = needsBoot;
    try {
      if (needsBoot) {
        hasBooted = true;
        await call('computer/boot', { botId }, slow);
        isBooting = false;
      }
      if (takeControl && action.isActive())
        await call('computer/takeover', { botId, ...expectationOf(takeover) });
      await action.refresh({ screenAttempts: SCREEN_URL_OPEN_ATTEMPTS });
      if (!action.isActive()) return false;
      const isFollowed = takeControl && takeover === getSnapshot().takeover;
      change({ actionError: undefined, ...(isFollowed && { takeover: undefined }) });
      return true;
    } catch (error) {
      // After a timeout the computer may still start, which its status will show.
      if (!action.isActive() || (isBooting && isTimeout(error))) return false;
      change({
        bootFailed: isBooting,
        actionError: isBooting
          ? (computerBootErrorDetail(error) ?? undefined)
          : isTimeout(error)
            ? t('Request timed out')
            : errorText(error, t('Could not open computer')),
        // A retry would be refused again, and block the computer for the user.
        ...(!isRetryableError(error) && { takeover: undefined }),
      });
      return false;
    } finally {
      if (action.isActive())
        change({
          ...(takeControl && { isTakingControl: false }),
          ...(showsProgress && { isBooting: false }),
        });
      action.finish();
    }
  }

  /** Boots the computer, then opens the desktop in full screen. */
  async function bootAndOpen(options: BootOptions) {
    change({ isOpening: true });
    const isDone = await boot(options);
    if (!refresh.isActive()) return;
    change({
      isOpening: false,
      ...(isDone && { isOpen: isWindowWanted, screenError: undefined, canRetryScreen: false }),
    });
  }

  function closeWindow() {
    isWindowWanted = false;
    change({ isOpen: false });
  }

  /** Boots the computer of a newly opened screen, or handles the pending takeover request. */
  function bootAutomatically() {
    const { isSwitching, status } = getSnapshot();
    if (!refresh.isActive() || !isReady || isSwitching) return;
    const request = requested;
    requested = undefined;
    if (!request && (hasBooted || !bootsByItself(status?.state))) return;
    hasBooted = true;
    if (request) {
      followedRequests.add(request.recoveryId);
      isWindowWanted = true;
      change({ takeover: request });
    }
    const options = { showProgress: status?.state !== 'running', force: true };
    void (request ? bootAndOpen({ ...options, takeControl: true }) : boot(options));
  }

  return {
    getSnapshot,
    subscribe: store.subscribe,
    screen: connection,

    start() {
      store.clear();
      isReady = false;
      hasBooted = false;
      refresh.start();
    },
    dispose() {
      refresh.dispose();
      connection.stop();
    },
    /** Pauses polling and the video stream while the screen isn't visible. */
    setWatched(isWatched: boolean) {
      if (isWatched === getSnapshot().isWatched) return;
      // After an error, the page is loaded again once the screen is visible.
      change({ isWatched, screenError: undefined, canRetryScreen: false });
      if (isWatched) refresh.resume();
      else refresh.pause();
    },
    refresh: () => refresh.refresh(),
    /** Takes control for a bot that requested it, once per request. */
    follow(request: TakeoverRequest) {
      if (followedRequests.has(request.recoveryId)) return;
      requested = request;
      bootAutomatically();
    },

    /** Opens the desktop in full screen, optionally taking control first. */
    async open({ takeControl = false } = {}) {
      const state = getSnapshot();
      isWindowWanted = true;
      if (state.isOpening) return;
      const isRunning = state.status?.state === 'running';
      await bootAndOpen({
        takeControl: takeControl && (state.takeover !== undefined || !hasControl(state)),
        showProgress: !state.isOpen && (takeControl || !isRunning),
        force: !isRunning,
      });
    },
    close: closeWindow,
    retryBoot: () => boot({ showProgress: true, force: true }),

    async release(reason?: ComputerReleaseReason) {
      if (!refresh.isActive() || getSnapshot().isReleasing) return;
      const action = refresh.beginAction();
      change({ isReleasing: true });
      try {
        await call('computer/release', { botId, reason });
        if (action.isActive()) {
          closeWindow();
          await action.refresh().catch(() => undefined);
        }
      } catch {
        if (action.isActive())
          change({ canRetryScreen: false, screenError: t('Could not continue') });
      } finally {
        change({ isReleasing: false });
        action.finish();
      }
    },

    async setMode(mode: ComputerMode) {
      const state = getSnapshot();
      if (!refresh.isActive() || state.isSwitching || mode === state.status?.mode) return;
      const action = refresh.beginAction();
      change({ isSwitching: true, actionError: undefined, takeover: undefined });
      try {
        if (hasControl(state)) {
          const reason = state.status?.takeoverRequested ? 'skipped' : undefined;
          await call('computer/release', { botId, reason });
        }
        if (action.isActive()) await call('bots/setComputer', { botId, mode }, slow);
        if (action.isActive()) {
          hasBooted = false;
          change({ status: undefined, address: undefined, hasScreen: false });
          await action.refresh();
        }
      } catch (error) {
        if (action.isActive())
          change({ actionError: errorText(error, t('Could not switch computer')) });
      } finally {
        if (action.isActive()) change({ isSwitching: false });
        action.finish();
        bootAutomatically();
      }
    },

    /** Resolves to false only if the server refused the heartbeat, and would refuse a retry. */
    heartbeat: (): Promise<unknown> =>
      call('computer/heartbeat', { botId }).catch((error) => isRetryableError(error) && undefined),

    dismissDiskWarning,
    async cleanUpDisk() {
      cleanUpNonce ??= newClientId();
      const text = t(
        "Your computer's disk is nearly full. Free up space by removing build output and caches you no longer need.",
      );
      await call('threads/send', { botId, text, clientNonce: cleanUpNonce });
      cleanUpNonce = undefined;
      await dismissDiskWarning();
    },
  };

  /** Runs as an action, so that the response to an earlier request can't restore the warning. */
  async function dismissDiskWarning() {
    const action = refresh.beginAction();
    const { status } = getSnapshot();
    if (status) change({ status: { ...status, diskFullPercent: undefined } });
    await call('computer/dismissDiskWarning', { botId }).catch(() => undefined);
    action.finish();
  }
}
export type ComputerSession = ReturnType<typeof createComputerSession>;

/** Computers that are asleep, or in a state that this version doesn't know, wait for the user. */
const bootsByItself = (state: ComputerStatus['state'] | undefined): boolean =>
  !state || ['running', 'stopped', 'error'].includes(state);

const expectationOf = (request: TakeoverRequest | undefined) =>
  request && {
    expectedComputerId: request.computerId,
    expectedRunId: request.runId,
    recoveryId: request.recoveryId,
  };
