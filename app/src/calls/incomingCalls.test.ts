/*
 * Tests how incoming calls are shown, rung, answered and declined, with fakes for the server, the
 * app state, the notifications and the device's call service. The fakes keep the listeners they
 * are given, so a test plays an event by calling `emit`, `change`, `tap` or `changed`. The effects
 * are then read from the logs of requests, device calls and removed notifications. Each test
 * begins with a started service and empty logs, and the service is stopped afterwards.
 */
import { noteServerTime } from '@wemblix/client/state';
import type { IncomingBotCall } from '@wemblix/schema/bots';

import { setSearchInbox } from '../chats/chatDirectory';
import type { NotificationResponse } from '../platform/pushNotifications';
import { endCall, startCall } from './callController';
import {
  getIncomingCall,
  respondToMobileCall,
  startIncomingCalls,
  stopIncomingCalls,
} from './incomingCalls';

/**
 * Answers by procedure name: an `Error` is thrown, a function is called, and other values are
 * returned as they are. A procedure without an entry resolves to undefined. Jest moves the mock
 * factories above the imports and lets them use outer variables only if their names begin with
 * "mock".
 */
const mockResponses: Record<string, unknown> = {};
const mockRequests: string[] = [];
jest.mock('../server/procedureCall', () => ({
  async rpc(procedure: string) {
    // Logged before the response is looked up, so failed requests count too.
    mockRequests.push(procedure);
    const response = mockResponses[procedure];
    if (response instanceof Error) throw response;
    return typeof response === 'function' ? response() : response;
  },
}));
const mockStream: { emit?: (calls: IncomingBotCall[]) => void } = {};
jest.mock('../server/eventStream', () => ({
  subscribeIncomingCallEvents: (listener: never) => {
    mockStream.emit = listener;
    // Never settles, like a stream that stays open.
    return new Promise(() => {});
  },
}));
jest.mock('../server/requestContext', () => ({
  ...jest.requireActual('../server/requestContext'),
  captureApiRequestContext: async () => ({ apiBase: '', headers: { authorization: 'x' } }),
}));
/**
 * `change` only notifies the listener and leaves `isForeground` as it is. A test that needs both
 * to agree must set both.
 */
const mockApp: { isForeground: boolean; change?: (state: string) => void } = { isForeground: true };
jest.mock('../platform/appForeground', () => ({
  ...jest.requireActual('../platform/appForeground'),
  isAppInForeground: () => mockApp.isForeground,
  subscribeAppState(listener: never) {
    mockApp.change = listener;
    return () => {};
  },
}));
const mockNotifications: { tap?: (response: NotificationResponse) => void } = {};
/** The calls whose notification was removed. */
const mockRemoved: string[] = [];
jest.mock('../platform/pushNotifications', () => ({
  setNotificationButtons: async () => {},
  async removeNotifications(fits: (data: object) => boolean) {
    // Tries the filter on two known calls and logs those it would remove, so a filter that is too
    // broad shows up as an extra "b".
    mockRemoved.push(...['a', 'b'].filter((callId) => fits({ callId })));
  },
  lastNotificationResponse: () => null,
  subscribeNotificationArrivals: () => () => {},
  subscribeNotificationResponses(listener: never) {
    mockNotifications.tap = listener;
    return () => {};
  },
}));
/** Calls of the native module, in order. */
const mockDevice: string[] = [];
const mockState = { actions: [] as object[] };
const mockNative: { changed?: () => void; isMissing?: boolean } = {};
jest.mock('../notifications/nativeNotifications', () => ({
  nativeNotifications: () =>
    !mockNative.isMissing && {
      // `splice(0)` empties the list while returning it, so each action is handed over only once.
      incomingState: async () => ({ actions: mockState.actions.splice(0) }),
      reportIncomingCall: ({ callId }: { callId: string }) => mockDevice.push(`ring ${callId}`),
      endIncomingCall: (callId: string) => mockDevice.push(`end ${callId}`),
      finishAnswer: async (callId: string, ok: boolean) => mockDevice.push(`${callId} ${ok}`),
      clearIncomingCalls() {},
      addListener(_event: string, changed: () => void) {
        mockNative.changed = changed;
        return { remove() {} };
      },
    },
}));
jest.mock('./callController', () => ({ startCall: jest.fn(() => 'id'), endCall: jest.fn() }));

const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
/**
 * Reads the fake clock, so the result depends on when it is called: a time made before a jump of
 * the clock keeps the old base.
 */
const inSeconds = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString();
const otto = { id: 'otto', spaceId: 'home', name: 'Otto', color: 'red' };
const ringing = (callId: string, seconds = 45): IncomingBotCall => ({
  ...otto,
  incomingCall: { callId, reason: '', opening: '', expiresAt: inSeconds(seconds) },
});
const shownCall = () => getIncomingCall()?.incomingCall.callId;

beforeEach(async () => {
  jest.useFakeTimers();
  jest.mocked(startCall).mockClear();
  Object.assign(mockResponses, {
    'threads/answerCall': { opening: 'There you are!', reason: '' },
    'voice/status': { transcribe: true },
    'notifications/declineIncomingCall': { ok: true },
  });
  mockApp.isForeground = true;
  startIncomingCalls();
  await pass();
  // The logs are emptied after the start has settled, so what the start itself does is not
  // counted. Setting the length keeps the same arrays, which the mocks go on filling.
  mockRequests.length = 0;
  mockRemoved.length = 0;
  mockDevice.length = 0;
});
afterEach(() => stopIncomingCalls());

test('the app shows a ringing call, and the device rings in the background', async () => {
  mockStream.emit!([ringing('a', 30)]);
  expect(shownCall()).toBe('a');
  mockApp.change!('background');
  mockApp.change!('active');
  expect(mockDevice).toEqual(['ring a', 'end a']);
  // The call lasts 30 seconds and disappears by itself, without a new list from the server.
  await pass(30_000);
  expect(shownCall()).toBeUndefined();

  mockStream.emit!([ringing('b')]);
  // A list without the call withdraws it, and the device is told as well, although the app stayed
  // in the foreground.
  mockStream.emit!([]);
  expect(shownCall()).toBeUndefined();
  expect(mockDevice.at(-1)).toBe('end b');
});

test('a call that expired while the phone slept no longer rings', async () => {
  mockStream.emit!([ringing('a', 30)]);
  mockApp.change!('background');
  // Moves the clock without running any timers, as when the phone sleeps. The expiry must
  // therefore be compared with the time when the app returns.
  jest.setSystemTime(Date.now() + 60_000);
  mockApp.change!('active');
  expect(shownCall()).toBeUndefined();
});

test('without a call service, calls are received only in the foreground', async () => {
  mockNative.isMissing = true;
  // Starts again on top of the start in `beforeEach`, this time without the native module. The
  // module is missing only during the synchronous part of this call.
  startIncomingCalls();
  mockNative.isMissing = false;
  await pass();
  // Keeps the listener of the stream as it was before the background, since a new subscription
  // would replace `mockStream.emit`.
  const emitBefore = mockStream.emit!;
  emitBefore([ringing('a')]);
  mockApp.isForeground = false;
  mockApp.change!('background');
  // An event that still arrives through the earlier listener must not bring the call back once the
  // app is active again.
  emitBefore([ringing('a')]);
  mockApp.isForeground = true;
  mockApp.change!('active');
  await pass();
  expect(shownCall()).toBeUndefined();
  mockStream.emit!([ringing('b')]);
  expect(shownCall()).toBe('b');
});

test('a declined call stops ringing, even if it was already declined elsewhere', async () => {
  const entry = ringing('a');
  mockStream.emit!([entry]);
  // A conflict counts as success: the promise below resolves, since the call has been declined
  // either way.
  mockResponses['notifications/declineIncomingCall'] = Object.assign(new Error(), {
    code: 'CONFLICT',
  });
  await respondToMobileCall(entry, 'decline');
  // The server may list the call once more after it was declined. It must not be shown again, nor
  // ring in the background, so the device log holds only the "end".
  mockStream.emit!([entry]);
  mockApp.change!('background');
  expect(shownCall()).toBeUndefined();
  expect(mockDevice).toEqual(['end a']);
  // The 45 seconds of the call are over now, so a further response is refused.
  await pass(45_000);
  await expect(respondToMobileCall(entry, 'decline')).rejects.toThrow('no longer ringing');
});

test('an answered call starts once, with the opening of the bot', async () => {
  const entry = ringing('a');
  mockStream.emit!([entry]);
  // Both answers are given before the first one has finished. They must share one attempt, so each
  // procedure is requested once.
  await Promise.all([respondToMobileCall(entry, 'answer'), respondToMobileCall(entry, 'answer')]);
  expect(mockRequests).toEqual(['threads/answerCall', 'voice/status']);
  expect(endCall).toHaveBeenCalled();
  expect(startCall).toHaveBeenCalledWith(
    expect.objectContaining({ greeting: 'There you are!', answered: { callId: 'a' } }),
  );
  expect(mockDevice).toEqual(['a true']);
});

test.each([
  [
    'the voice status can’t be loaded',
    () => Object.assign(mockResponses, { 'voice/status': new Error('Gone') }),
  ],
  [
    'the user has hung up on the device',
    async () => {
      // The device reports the hang-up before the answer is given, so the answer has to fail even
      // though the server accepts it.
      mockState.actions = [{ ...ringing('a').incomingCall, action: 'end', botId: 'otto' }];
      mockNative.changed!();
      await pass();
    },
  ],
])('if answering fails because %s, the call is ended on the server', async (_why, prepare) => {
  const entry = ringing('a');
  mockStream.emit!([entry]);
  await prepare();
  await expect(respondToMobileCall(entry, 'answer')).rejects.toThrow();
  // The server has already accepted the answer by then. Without this request, it would still
  // consider the call as answered.
  expect(mockRequests.at(-1)).toBe('threads/endCall');
  expect(mockDevice).toEqual(['a false']);
  expect(startCall).not.toHaveBeenCalled();
  // The last list from the server still holds the call, and a failed answer does not take it off
  // the screen.
  expect(shownCall()).toBe('a');
});

test('a call stays on screen while it is being answered', async () => {
  const entry = ringing('a');
  mockStream.emit!([entry]);
  const error = Object.assign(new Error('Out of credit'), { status: 400 });
  // `rpc` returns this promise from an async function, so its rejection becomes that of the
  // request, after the list below has been emptied.
  mockResponses['voice/status'] = pass(100).then(() => Promise.reject(error));
  const answering = respondToMobileCall(entry, 'answer');
  // Handles the rejection early, as the promise may fail before the `expect` below waits for it.
  answering.catch(() => {});
  // The server withdraws the call in the middle of the answer. The card has to wait for the result
  // and goes away only after the failure.
  mockStream.emit!([]);
  expect(shownCall()).toBe('a');
  await pass(100);
  await expect(answering).rejects.toThrow('Out of credit');
  expect(shownCall()).toBeUndefined();
});

// Without a status, it is unknown whether the server took the answer, so the call is ended to be
// sure. With 409 the server has refused it, and there is nothing to end.
test.each([
  [undefined, 'threads/endCall'],
  [409, 'threads/answerCall'],
])('if answering fails with status %s, the last request is %s', async (status, last) => {
  mockResponses['threads/answerCall'] = Object.assign(new Error('Lost'), { status });
  await expect(respondToMobileCall(ringing('a'), 'answer')).rejects.toThrow('Lost');
  expect(mockRequests.at(-1)).toBe(last);
});

/**
 * The default expiry is computed at each tap, from the fake clock of that moment.
 */
const tapAnswer = (expiresAt = inSeconds(45)) => {
  const data = { kind: 'incoming_call', botId: 'otto', callId: 'a', expiresAt };
  const notification = { request: { content: { data } } };
  mockNotifications.tap!({ actionIdentifier: 'answer', notification } as never);
};

// The device and the notification both report an answer from a bot that is not in the directory.
// They must share a single request for the spaces. No test here empties the directory once
// `startWithWrongClock` has filled it, so this one has to stay above those that use it.
test('an unknown caller is requested once', async () => {
  mockState.actions = [{ ...ringing('a').incomingCall, action: 'answer', botId: 'otto' }];
  mockNative.changed!();
  tapAnswer();
  await pass();
  expect(mockRequests).toEqual(['spaces/list']);
});

/** The device's clock is an hour ahead, which the first response corrects. */
function startWithWrongClock() {
  setSearchInbox([{ id: 'home', bots: [otto], groups: [], botSections: [] }] as never);
  const headers = new Headers({ date: new Date().toUTCString() });
  // At this point the device and the server agree on the time.
  noteServerTime(headers);
  const call = ringing('a').incomingCall;
  // The call was made before this jump and has 45 seconds left, so by the device's clock it
  // expired 3555 seconds ago. Only the correction that comes with the response of `spaces/list`
  // shows that it is still ringing.
  jest.setSystemTime(Date.now() + 3_600_000);
  mockResponses['spaces/list'] = () => noteServerTime(headers);
  return call;
}

test('a call can be answered in the device’s call service', async () => {
  // The service only signals a change, and the action itself is then read from its state. The
  // "true" in the log tells the service that the answer succeeded.
  mockState.actions = [{ ...startWithWrongClock(), action: 'answer', botId: 'otto' }];
  mockNative.changed!();
  await pass();
  expect(mockDevice).toEqual(['a true']);
});

test('a notification button works once, and again after a failure', async () => {
  const { expiresAt } = startWithWrongClock();
  const tap = async () => {
    tapAnswer(expiresAt);
    await pass();
  };
  // The first tap fails, which must not mark the call as handled.
  mockResponses['threads/answerCall'] = new Error('Gone');
  await tap();
  mockResponses['threads/answerCall'] = { opening: '' };
  await tap();
  // The third tap comes after a success and is ignored, so the call starts once and its
  // notification is removed once.
  await tap();
  expect(startCall).toHaveBeenCalledTimes(1);
  expect(mockRemoved).toEqual(['a']);
});
