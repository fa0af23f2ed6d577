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

const mockAnswers: Record<string, unknown> = {};
const mockAsked: string[] = [];
jest.mock('../server/procedureCall', () => ({
  async rpc(procedure: string) {
    mockAsked.push(procedure);
    const answer = mockAnswers[procedure];
    if (answer instanceof Error) throw answer;
    return typeof answer === 'function' ? answer() : answer;
  },
}));
const mockStream: { tell?: (calls: IncomingBotCall[]) => void } = {};
jest.mock('../server/eventStream', () => ({
  subscribeIncomingCallEvents: (tell: never) => {
    mockStream.tell = tell;
    return new Promise(() => {});
  },
}));
jest.mock('../server/requestContext', () => ({
  ...jest.requireActual('../server/requestContext'),
  captureApiRequestContext: async () => ({ apiBase: '', headers: { authorization: 'x' } }),
}));
const mockApp: { inFront: boolean; change?: (state: string) => void } = { inFront: true };
jest.mock('../platform/appForeground', () => ({
  ...jest.requireActual('../platform/appForeground'),
  isAppInForeground: () => mockApp.inFront,
  subscribeAppState(change: never) {
    mockApp.change = change;
    return () => {};
  },
}));
const mockPresses: { press?: (response: NotificationResponse) => void } = {};
jest.mock('../platform/pushNotifications', () => ({
  setNotificationButtons: async () => {},
  lastNotificationResponse: () => null,
  subscribeNotificationArrivals: () => () => {},
  subscribeNotificationResponses(press: never) {
    mockPresses.press = press;
    return () => {};
  },
}));
/** What the device was told, in order. */
const mockDevice: string[] = [];
const mockState = { actions: [] as object[] };
const mockNative: { changed?: () => void } = {};
jest.mock('../notifications/nativeNotifications', () => ({
  nativeNotifications: () => ({
    incomingState: async () => ({ actions: mockState.actions.splice(0) }),
    reportIncomingCall: ({ callId }: { callId: string }) => mockDevice.push(`ring ${callId}`),
    endIncomingCall: (callId: string) => mockDevice.push(`end ${callId}`),
    finishAnswer: async (callId: string, ok: boolean) => mockDevice.push(`${callId} ${ok}`),
    clearIncomingCalls() {},
    addListener(_event: string, changed: () => void) {
      mockNative.changed = changed;
      return { remove() {} };
    },
  }),
}));
jest.mock('./callController', () => ({ startCall: jest.fn(() => 'id'), endCall: jest.fn() }));

const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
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
  Object.assign(mockAnswers, {
    'threads/answerCall': { opening: 'There you are!', reason: '' },
    'voice/status': { transcribe: true },
    'notifications/declineIncomingCall': { ok: true },
  });
  mockApp.inFront = true;
  startIncomingCalls();
  await pass();
  mockAsked.length = 0;
  mockDevice.length = 0;
});
afterEach(() => stopIncomingCalls());

test('a call is shown while it rings, and the device rings while another app is in front', async () => {
  mockStream.tell!([ringing('a', 30)]);
  expect(shownCall()).toBe('a');
  mockApp.change!('background');
  mockApp.change!('active');
  expect(mockDevice).toEqual(['ring a', 'end a']);
  await pass(30_000);
  expect(shownCall()).toBeUndefined();

  mockStream.tell!([ringing('b')]);
  mockStream.tell!([]);
  expect(shownCall()).toBeUndefined();
  expect(mockDevice.at(-1)).toBe('end b');
});

test('a declined call stays silent, also when it was settled elsewhere', async () => {
  const entry = ringing('a');
  mockStream.tell!([entry]);
  mockAnswers['notifications/declineIncomingCall'] = Object.assign(new Error(), {
    code: 'CONFLICT',
  });
  await respondToMobileCall(entry, 'decline');
  mockStream.tell!([entry]);
  mockApp.change!('background');
  expect(shownCall()).toBeUndefined();
  expect(mockDevice).toEqual(['end a']);
  await pass(45_000);
  await expect(respondToMobileCall(entry, 'decline')).rejects.toThrow('no longer ringing');
});

test('an answered call begins with what the bot has to say', async () => {
  const entry = ringing('a');
  mockStream.tell!([entry]);
  await Promise.all([respondToMobileCall(entry, 'answer'), respondToMobileCall(entry, 'answer')]);
  expect(mockAsked).toEqual(['threads/answerCall', 'voice/status']);
  expect(endCall).toHaveBeenCalled();
  expect(startCall).toHaveBeenCalledWith(
    expect.objectContaining({ greeting: 'There you are!', answered: { callId: 'a' } }),
  );
  expect(mockDevice).toEqual(['a true']);
});

test.each([
  [
    'the voice is out of reach',
    () => Object.assign(mockAnswers, { 'voice/status': new Error('Gone') }),
  ],
  [
    'the user has hung up on the device',
    async () => {
      mockState.actions = [{ ...ringing('a').incomingCall, action: 'end', botId: 'otto' }];
      mockNative.changed!();
      await pass();
    },
  ],
])('an answer that fails since %s ends the call on the server', async (_why, prepare) => {
  const entry = ringing('a');
  mockStream.tell!([entry]);
  await prepare();
  await expect(respondToMobileCall(entry, 'answer')).rejects.toThrow();
  expect(mockAsked.at(-1)).toBe('threads/endCall');
  expect(mockDevice).toEqual(['a false']);
  expect(startCall).not.toHaveBeenCalled();
  expect(shownCall()).toBe('a');
});

test('a call that is being answered stays in view until it stands or has failed', async () => {
  const entry = ringing('a');
  mockStream.tell!([entry]);
  const late = Object.assign(new Error('Out of credit'), { status: 400 });
  mockAnswers['voice/status'] = pass(100).then(() => Promise.reject(late));
  const answering = respondToMobileCall(entry, 'answer');
  answering.catch(() => {});
  mockStream.tell!([]);
  expect(shownCall()).toBe('a');
  await pass(100);
  await expect(answering).rejects.toThrow('Out of credit');
  expect(shownCall()).toBeUndefined();
});

test.each([
  [undefined, 'threads/endCall'],
  [409, 'threads/answerCall'],
])('after an answer that fails with %s, the last request is %s', async (status, last) => {
  mockAnswers['threads/answerCall'] = Object.assign(new Error('Lost'), { status });
  await expect(respondToMobileCall(ringing('a'), 'answer')).rejects.toThrow('Lost');
  expect(mockAsked.at(-1)).toBe(last);
});

const pressAnswer = (expiresAt = inSeconds(45)) => {
  const data = { kind: 'incoming_call', botId: 'otto', callId: 'a', expiresAt };
  const notification = { request: { content: { data } } };
  mockPresses.press!({ actionIdentifier: 'answer', notification } as never);
};

test('a caller whom nobody knows yet is asked for once', async () => {
  mockState.actions = [{ ...ringing('a').incomingCall, action: 'answer', botId: 'otto' }];
  mockNative.changed!();
  pressAnswer();
  await pass();
  expect(mockAsked).toEqual(['spaces/list']);
});

test('a button of a notification is followed once, and again after a failure', async () => {
  setSearchInbox([{ id: 'home', bots: [otto], groups: [], botSections: [] }] as never);
  // The device is an hour ahead, and learns so from the first response.
  const expiresAt = inSeconds(45);
  const date = new Date().toUTCString();
  jest.setSystemTime(Date.now() + 3_600_000);
  mockAnswers['spaces/list'] = () => noteServerTime(new Headers({ date }));
  const press = async () => {
    pressAnswer(expiresAt);
    await pass();
  };
  mockAnswers['threads/answerCall'] = new Error('Gone');
  await press();
  mockAnswers['threads/answerCall'] = { opening: '' };
  await press();
  await press();
  expect(startCall).toHaveBeenCalledTimes(1);
});
