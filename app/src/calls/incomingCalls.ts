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

// Bots ring in three ways: over the live stream while the app runs, in notifications with buttons,
// and through the device's own call service, which also rings while another app is in front. All
// three end in one list, whose first call is shown.

const CATEGORY = 'incoming-call';

type Caller = Omit<IncomingBotCall, 'incomingCall'>;
type RingingCall = IncomingBotCall['incomingCall'];
export type CallResponse = 'answer' | 'decline';

interface IncomingState {
  /** The call to be shown, if any rings. */
  call?: IncomingBotCall;
  /** An answer is under way: nothing rings meanwhile. */
  responding: boolean;
}
const shown = createObservableStore<IncomingState>({ responding: false });
export const subscribeIncomingCalls = shown.subscribe;
export const getIncomingState = shown.getSnapshot;
export const getIncomingCall = (): IncomingBotCall | undefined => shown.getSnapshot().call;

let service: ReturnType<typeof createService> | undefined;
let isCleaner = false;

/** Lets bots ring in this session, until the returned function is called or the session changes. */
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

/** Answers a call, or declines it. Fails with a text for the user. */
export const respondToMobileCall = async (
  entry: IncomingBotCall,
  action: CallResponse,
): Promise<void> => service?.respond(entry, action);

/** The device's call service, if it can ring. */
function ringer() {
  const native = nativeNotifications();
  return native?.incomingState ? native : undefined;
}

function createService() {
  const stopping = new AbortController();
  const { signal } = stopping;
  const session = currentSessionGeneration();
  const native = ringer();
  const isOn = () => !signal.aborted && session === currentSessionGeneration();

  let entries: IncomingBotCall[] = [];
  /** Calls that were answered or declined here. */
  const handled = new Set<string>();
  /** Calls that the user ended in the device's call service. */
  const ended = new Set<string>();
  /** Buttons of notifications that were followed; the system reports them more than once. */
  const acted = new Set<string>();
  let answeredCallId: string | undefined;
  let isFollowing = false;
  let stopExpiry: (() => void) | undefined;

  const isOpen = ({ callId, expiresAt }: RingingCall) =>
    !handled.has(callId) && callIsRinging({ expiresAt });
  const isResponding = () => shown.getSnapshot().responding;
  const setResponding = (responding: boolean) =>
    shown.update((current) => ({ ...current, responding }));

  /** While somebody answers, the call stays as it is shown: the server takes it off its list at once. */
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

  /** The only way in which the list changes: a bot has one call or none. */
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
    if (isFollowing) return;
    isFollowing = true;
    const open = (noteEvent: () => void) =>
      subscribeIncomingCallEvents((calls) => {
        noteEvent();
        if (isOn()) takeList(calls);
      }, signal);
    await keepOpen(open, signal, () => !isOn());
    isFollowing = false;
  }

  /** At a start the device and its notification may tell of the same call: one request serves both. */
  let listing: Promise<unknown> | undefined;
  const listBots = () => {
    listing ??= rpc('spaces/list').finally(() => {
      listing = undefined;
    });
    return listing;
  };

  /** Calls tell only the id of their bot. */
  async function findCaller(botId: string): Promise<Caller | undefined> {
    const known = () => findChat(getSearchInbox(), 'bot', botId) as InboxBot | undefined;
    if (!known()) await listBots();
    const bot = known();
    if (!bot || !isOn()) return undefined;
    const { id, spaceId, name, color, avatarSet } = bot;
    return { id, spaceId, name, color, avatarSet };
  }

  /** Never fails: the next reason to refresh is never far. */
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

  /** Takes over what the device's call service knows. */
  async function drainDevice() {
    const state = await native?.incomingState?.();
    if (!state || !isOn()) return;
    const { token, ringing = [], actions } = state;
    if (token) registerCallPushToken({ voipToken: token }).catch(() => {});
    for (const { botId, callId, expiresAt } of ringing) {
      if (!callIsRinging({ expiresAt })) continue;
      const caller = await findCaller(botId);
      if (caller) update(caller, { callId, expiresAt, reason: '', opening: '' });
    }
    for (const { action, botId, callId, expiresAt } of actions) {
      if (action === 'end') {
        ended.add(callId);
        if (callId === answeredCallId) endCall();
        continue;
      }
      const caller = callIsRinging({ expiresAt }) ? await findCaller(botId) : undefined;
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
      // It was settled elsewhere.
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
          // The server may have answered, and only its reply was lost.
          if (isRetryableError(failure)) undo = endOnServer;
          throw failure;
        }),
      );
      // From here on the server holds a call with us.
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

  /** A button of a notification. */
  async function followResponse({ actionIdentifier: action, notification }: NotificationResponse) {
    const { kind, callId, botId, expiresAt } = Object(notification.request.content.data);
    const isCall =
      kind === 'incoming_call' &&
      [callId, botId, expiresAt].every((field) => typeof field === 'string');
    const key = `${callId}:${action}`;
    if (!isCall || (action !== 'answer' && action !== 'decline') || acted.has(key)) return;
    acted.add(key);
    try {
      // The press may have started the app: the server's clock is unknown until it has responded.
      if (!callIsRinging({ expiresAt })) await listBots();
      const caller = callIsRinging({ expiresAt }) ? await findCaller(botId) : undefined;
      if (!caller) throw new Error('Unknown caller');
      const incomingCall = { callId, expiresAt, reason: '', opening: '' };
      await respond({ ...caller, incomingCall }, action);
    } catch {
      // The same button may be tried again.
      acted.delete(key);
    }
  }

  /** Who rings depends on who is in front: the app itself, or the device. */
  function changeRinger(isForeground: boolean) {
    const open = entries.filter(({ incomingCall }) => isOpen(incomingCall));
    for (const entry of open) {
      if (isForeground) native?.endIncomingCall?.(entry.incomingCall.callId);
      else ringOnDevice(entry);
    }
    if (isForeground) void refresh();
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
      stopExpiry?.();
      for (const unsubscribe of subscriptions) unsubscribe();
      native?.clearIncomingCalls?.();
      shown.set({ responding: false });
    },
  };
}
