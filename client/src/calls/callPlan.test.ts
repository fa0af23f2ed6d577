import { loadCallCallerName, resolveVoiceCallPlan } from './callPlan';

const SETTINGS = { kind: 'settings' };
const DEAF = { kind: 'dictation' };
const provider = (transcribe: boolean) => ({ kind: 'provider', transcribe });

test.each<[deviceVoice: boolean, listens: boolean, ready: boolean, writes: boolean, plan: object]>([
  [true, true, false, false, { kind: 'device', transcribe: false }],
  [true, false, false, false, DEAF],
  [true, false, true, true, provider(true)],
  [true, false, true, false, DEAF],
  [false, true, false, false, SETTINGS],
  [false, true, true, false, provider(false)],
  [false, false, true, false, DEAF],
])(
  'device voice %s, it listens %s, server voice %s, it writes %s',
  async (deviceVoice, listens, ready, transcribe, plan) => {
    const loadVoiceStatus = jest.fn(async () => ({ ready, transcribe }));
    const chosen = await resolveVoiceCallPlan({
      loadDeviceVoiceEnabled: async () => deviceVoice,
      dictationAvailable: async () => listens,
      loadVoiceStatus,
    });
    expect(chosen).toEqual(plan);
    // The device alone needs no server.
    expect(loadVoiceStatus).toHaveBeenCalledTimes(deviceVoice && listens ? 0 : 1);
  },
);

test('a greeting waits half a second for the name at most', async () => {
  jest.useFakeTimers();
  expect(await loadCallCallerName(async () => ({ name: ' Ada Berg ' }))).toBe('Ada');
  expect(await loadCallCallerName(() => Promise.reject(new Error()))).toBeUndefined();
  const late = loadCallCallerName(() => new Promise(() => {}));
  await jest.advanceTimersByTimeAsync(500);
  expect(await late).toBeUndefined();
});
