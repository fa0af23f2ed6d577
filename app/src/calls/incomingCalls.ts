import { callIsRinging, nextIncomingCall, respondToIncomingCall } from '@wemblix/client/calls';
import { findChat, type InboxBot } from '@wemblix/client/inbox';
import { CALL_NOT_RINGING_ERROR, isRetryableError, keepOpen } from '@wemblix/client/server';
import { createObservableStore, runAt } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { IncomingBotCall } from '@wemblix/schema/bots';

import { getSearchInbox } from '../chats/chatDirectory';
import { nativeNotifications } from '../notifications/nativeNotifications';
import { registerCallPushToken } from '../notifications/pushRegistration';
import { isAppInForeground, isForegroundState, subscribeAppState } from '../platform/appForeground';
import {
  lastNotificationResponse,
  type NotificationResponse,
  removeNotifications,
  setNotificationButtons,
  subscribeNotificationArrivals,
  subscribeNotificationResponses,
} from '../platform/pushNotifications';
import { subscribeIncomingCallEvents } from '../server/eventStream';
import { rpc } from '../server/procedureCall';
import { captureApiRequestContext } from '../server/requestContext';
import { serverHeaders } from '../session/serverHeaders';
import { registerSessionDiskCache } from '../session/sessionHooks';
import { currentSessionGeneration } from '../session/sessionToken';
import { holdCallAudio } from '../voice/callAudioHold';
import { endCall, startCall } from './callController';
import { getSnapshot, subscribe } from './callStore';

// Calls from bots arrive in three ways: over the event stream while the app runs, in notifications with
// buttons, and through the device's call service, which also rings in the background. All are collected in
// one list, and the app shows its first call.

const CATEGORY = 'incoming-call';

type Caller = Omit<IncomingBotCall, 'incomingCall'>;
type RingingCall = IncomingBotCall['incomingCall'];
export type CallResponse = 'answer' | 'decline';

interface IncomingState {
  /** The ringing call to show. */
  call?: IncomingBotCall;
  /** True while a call is being answered or declined. Nothing rings meanwhile. */
  responding: boolean;
}
const shown = createObservableStore<IncomingState>({ responding: false });
export const subscribeIncomingCalls = shown.subscribe;
export const getIncomingState = shown.getSnapshot;
export const getIncomingCall = (): IncomingBotCall | undefined => shown.getSnapshot().call;

let service: ReturnType<typeof createService> | undefined;
let isCleaner = false;

/** Receives calls from bots until the returned function is called or the session ends. */
export function startIncomingCalls(): () => void {
  stopIncomingCalls();
  if (!isCleaner) registerSessionDiskCache(stopIncomingCalls);
  isCleaner = true;
  const own = createService();
  service = own;
  own.start();
  return () => {
    if (service === own) stopIncomingCalls();
  };
}

export function stopIncomingCalls(): void {
  const stopped = service;
  service = undefined;
  stopped?.stop();
}

/** Answers or declines a call. Rejects with a user-facing message. */
export const respondToMobileCall = async (
  entry: IncomingBotCall,
  action: CallResponse,
): Promise<void> => service?.respond(entry, action);

/** Returns the device's call service, if it can ring. */
function deviceCallService() {
  const native = nativeNotifications();
  return native?.incomingState ? native : undefined;
}

function createService() {
  const stopping = new AbortController();
  const { signal } = stopping;
  const session = currentSessionGeneration();
  const native = deviceCallService();
  const isOn = () => !signal.aborted && session === currentSessionGeneration();

  let entries: IncomingBotCall[] = [];
  /** Calls that were answered or declined in the app. */
  const handled = new Set<string>();
  /** Calls that the user ended in the device's call service. */
  const ended = new Set<string>();
  /** Handled taps on notification buttons: the system reports them more than once. */
  const acted = new Set<string>();
  let answeredCallId: string | undefined;
  /** Ends the event stream, if it is open. */
  let stream: AbortController | undefined;
  let stopExpiry: (() => void) | undefined;

  const isOpen = ({ callId, expiresAt }: RingingCall) =>
    !handled.has(callId) && callIsRinging({ expiresAt });
  const isResponding = () => shown.getSnapshot().responding;
  const setResponding = (responding: boolean) =>
    shown.update((current) => ({ ...current, responding }));

  /** Keeps the call on screen while it is being answered, though the server has removed it from its list. */
  function publish() {
    if (signal.aborted || isResponding()) return;
    stopExpiry?.();
    const call = nextIncomingCall(entries, handled);
    if (call !== getIncomingCall()) shown.update((current) => ({ ...current, call }));
    if (!call) return;
    stopExpiry = runAt(Date.parse(call.incomingCall.expiresAt), publish);
  }
  function ringOnDevice({ id, name, incomingCall }: IncomingBotCall) {
    const { callId, expiresAt } = incomingCall;
    native?.reportIncomingCall?.({ callId, botId: id, botName: name, expiresAt });
  }

  /** Sets or removes the call of a bot. Every change of the list goes through this function. */
  function update(caller: Caller, call?: RingingCall) {
    const before = entries.find(({ id }) => id === caller.id)?.incomingCall.callId;
    const isGone = before !== undefined && before !== call?.callId;
    if (isGone && !isResponding() && before !== answeredCallId) native?.endIncomingCall?.(before);
    entries = entries.filter(({ id }) => id !== caller.id);
    if (call && isOpen(call)) {
      const entry = { ...caller, incomingCall: call };
      entries.push(entry);
      if (!isAppInForeground()) ringOnDevice(entry);
    }
    publish();
  }
  function takeList(calls: readonly IncomingBotCall[]) {
    const listed = new Set(calls.map(({ incomingCall }) => incomingCall.callId));
    for (const entry of entries) if (!listed.has(entry.incomingCall.callId)) update(entry);
    for (const { incomingCall, ...caller } of calls) update(caller, incomingCall);
  }

  async function follow() {
    if (stream || !(native || isAppInForeground())) return;
    const own = new AbortController();
    stream = own;
    const isOver = () => own.signal.aborted || !isOn();
    const open = (noteEvent: () => void) =>
      subscribeIncomingCallEvents((calls) => {
        noteEvent();
        if (!isOver()) takeList(calls);
      }, own.signal);
    await keepOpen(open, own.signal, isOver);
    if (stream === own) stream = undefined;
  }
  function unfollow() {
    stream?.abort();
    stream = undefined;
  }

  /** Shared, since the device and a notification may report the same call when the app starts. */
  let listing: Promise<unknown> | undefined;
  const listBots = () => {
    listing ??= rpc('spaces/list')
      .catch(() => {})
      .finally(() => {
        listing = undefined;
      });
    return listing;
  };

  /** Resolves to the bot of a call that contains only its id, or to undefined if the call has expired. */
  async function findCaller(botId: string, expiresAt: string): Promise<Caller | undefined> {
    const known = () =>
      callIsRinging({ expiresAt }) &&
      (findChat(getSearchInbox(), 'bot', botId) as InboxBot | undefined);
    // The call may have started the app: the server's time is unknown until its first response.
    if (!known()) await listBots();
    const bot = known();
    if (!bot || !isOn()) return undefined;
    const { id, spaceId, name, color, avatarSet } = bot;
    return { id, spaceId, name, color, avatarSet };
  }

  /** Never rejects: the next event triggers another refresh. */
  async function refresh() {
    try {
      const { apiBase, headers } = await captureApiRequestContext(null);
      if (!headers.authorization || !isOn()) return;
      const all = { ...serverHeaders(apiBase), ...headers };
      await native?.configureIncomingSession?.(apiBase, all);
      if (!isOn()) return;
      void follow();
      await drainDevice();
    } catch {}
  }

  /** Handles the calls and the user's actions that the device's call service has collected. */
  async function drainDevice() {
    const state = await native?.incomingState?.();
    if (!state || !isOn()) return;
    const { token, ringing = [], actions } = state;
    if (token) registerCallPushToken({ voipToken: token }).catch(() => {});
    for (const { botId, callId, expiresAt } of ringing) {
      const caller = await findCaller(botId, expiresAt);
      if (caller) update(caller, { callId, expiresAt, reason: '', opening: '' });
    }
    for (const { action, botId, callId, expiresAt } of actions) {
      if (action === 'end') {
        ended.add(callId);
        if (callId === answeredCallId) endCall();
        continue;
      }
      const caller = await findCaller(botId, expiresAt);
      if (!isOn()) return;
      const call = { callId, expiresAt, reason: '', opening: '' };
      if (caller) await respond({ ...caller, incomingCall: call }, 'answer').catch(() => {});
      else finishAnswer(callId, false);
    }
  }
  const finishAnswer = (callId: string, ok: boolean) =>
    void native?.finishAnswer?.(callId, ok).catch(() => {});

  async function respond(entry: IncomingBotCall, action: CallResponse): Promise<void> {
    if (isResponding()) return;
    setResponding(true);
    const { callId } = entry.incomingCall;
    const releaseAudio = action === 'answer' ? holdCallAudio() : undefined;
    try {
      if (action === 'answer') await answer(entry);
      else await decline(entry);
      handled.add(callId);
      removeNotifications((data) => Object(data).callId === callId).catch(() => {});
    } finally {
      releaseAudio?.();
      if (!signal.aborted) setResponding(false);
      publish();
    }
  }

  async function decline({ spaceId, incomingCall }: IncomingBotCall) {
    const { callId } = incomingCall;
    const requestContext = await captureApiRequestContext(spaceId);
    await respondToIncomingCall(incomingCall, () =>
      rpc('notifications/declineIncomingCall', { callId }, { requestContext }),
    ).catch((failure) => {
      // The call was already answered or declined elsewhere.
      if (Object(failure).code !== 'CONFLICT') throw failure;
    });
    native?.endIncomingCall?.(callId);
  }

  async function answer({ incomingCall, ...bot }: IncomingBotCall) {
    const { id: botId, name: botName, color: botColor, avatarSet: botAvatarSet, spaceId } = bot;
    const { callId } = incomingCall;
    const checkSession = () => {
      if (!isOn()) throw new Error(t('Something went wrong. Try again.'));
    };
    let undo = async () => {};
    try {
      const requestContext = await captureApiRequestContext(spaceId);
      const endOnServer = async () =>
        void (await rpc('threads/endCall', { botId, callId }, { requestContext }));
      const { opening } = await respondToIncomingCall(incomingCall, () =>
        rpc('threads/answerCall', { botId, callId }, { requestContext }).catch((failure) => {
          // The server may have accepted the call, and only its response was lost.
          if (isRetryableError(failure)) undo = endOnServer;
          throw failure;
        }),
      );
      // From here on, the call is active on the server.
      undo = endOnServer;
      checkSession();
      const { transcribe } = await rpc('voice/status', { purpose: 'call' }, { requestContext });
      checkSession();
      if (ended.has(callId)) throw new Error(CALL_NOT_RINGING_ERROR);
      endCall();
      answeredCallId = callId;
      startCall({
        ...{ botId, botName, botColor, botAvatarSet, spaceId, session, requestContext, transcribe },
        greeting: opening,
        answered: { callId },
      });
      finishAnswer(callId, true);
    } catch (failure) {
      undo().catch(() => {});
      finishAnswer(callId, false);
      throw failure;
    }
  }

  /** Handles a tap on a notification button. */
  async function followResponse({ actionIdentifier: action, notification }: NotificationResponse) {
    const { kind, callId, botId, expiresAt } = Object(notification.request.content.data);
    const isCall =
      kind === 'incoming_call' &&
      [callId, botId, expiresAt].every((field) => typeof field === 'string');
    const key = `${callId}:${action}`;
    if (!isCall || (action !== 'answer' && action !== 'decline') || acted.has(key)) return;
    acted.add(key);
    try {
      const caller = await findCaller(botId, expiresAt);
      if (!caller) throw new Error('Unknown caller');
      const incomingCall = { callId, expiresAt, reason: '', opening: '' };
      await respond({ ...caller, incomingCall }, action);
    } catch {
      // Allows a retry with the same button.
      acted.delete(key);
    }
  }

  /** The app rings in the foreground, and the device's call service in the background. */
  function changeRinger(isForeground: boolean) {
    const open = entries.filter(({ incomingCall }) => isOpen(incomingCall));
    for (const entry of open) {
      if (isForeground) native?.endIncomingCall?.(entry.incomingCall.callId);
      else ringOnDevice(entry);
    }
    if (!isForeground) {
      if (native) return;
      // Nothing can ring until the user returns. Then the server sends the calls that still ring.
      unfollow();
      return takeList([]);
    }
    // Timers stand still while the phone sleeps: the call may have expired.
    publish();
    void refresh();
  }
  function finishMobileNativeCall() {
    if (answeredCallId) native?.endIncomingCall?.(answeredCallId);
    answeredCallId = undefined;
  }

  let subscriptions: (() => void)[] = [];
  return {
    respond,
    start() {
      setNotificationButtons(CATEGORY, [
        { action: 'decline', title: t('Decline'), destructive: true },
        { action: 'answer', title: t('Answer') },
      ]).catch(() => {});
      void refresh();
      const last = lastNotificationResponse();
      if (last) void followResponse(last);
      const changes = native?.addListener?.('onIncomingCallChanged', () => {
        drainDevice().catch(() => {});
      });
      subscriptions = [
        subscribeNotificationResponses((response) => void followResponse(response)),
        subscribeNotificationArrivals(() => void refresh()),
        subscribeAppState((state) => changeRinger(isForegroundState(state))),
        subscribe(() => getSnapshot() || finishMobileNativeCall()),
        () => changes?.remove(),
      ];
    },
    stop() {
      stopping.abort();
      unfollow();
      stopExpiry?.();
      for (const unsubscribe of subscriptions) unsubscribe();
      native?.clearIncomingCalls?.();
      shown.set({ responding: false });
    },
  };
}
