/*
 * Checks who speaks and who listens in a call for combinations of device and server abilities, and
 * that loading the caller's name can neither fail nor delay the greeting for long.
 */
import { loadCallCallerName, resolveVoiceCallPlan } from './callPlan';

const SETTINGS = { kind: 'settings' };
const NO_RECOGNITION = { kind: 'dictation' };
const provider = (transcribe: boolean) => ({ kind: 'provider', transcribe });

// With a ready server that can't transcribe, the device's own recognition decides: `[false, true,
// true, false]` still gives a provider plan, `[false, false, true, false]` doesn't.
test.each<
  [deviceVoice: boolean, recognizes: boolean, ready: boolean, transcribes: boolean, plan: object]
>([
  [true, true, false, false, { kind: 'device', transcribe: false }],
  [true, false, false, false, NO_RECOGNITION],
  [true, false, true, true, provider(true)],
  [true, false, true, false, NO_RECOGNITION],
  [false, true, false, false, SETTINGS],
  [false, true, true, false, provider(false)],
  [false, false, true, false, NO_RECOGNITION],
])(
  'device voice: %s, device recognition: %s, server voice: %s, server transcription: %s',
  async (deviceVoice, recognizes, ready, transcribe, plan) => {
    const loadVoiceStatus = jest.fn(async () => ({ ready, transcribe }));
    const chosen = await resolveVoiceCallPlan({
      loadDeviceVoiceEnabled: async () => deviceVoice,
      dictationAvailable: async () => recognizes,
      loadVoiceStatus,
    });
    expect(chosen).toEqual(plan);
    // The server is asked only when the device can't do both parts itself.
    expect(loadVoiceStatus).toHaveBeenCalledTimes(deviceVoice && recognizes ? 0 : 1);
  },
);

test('a greeting waits at most half a second for the user’s name', async () => {
  jest.useFakeTimers();
  expect(await loadCallCallerName(async () => ({ name: ' Ada Berg ' }))).toBe('Ada');
  expect(await loadCallCallerName(() => Promise.reject(new Error()))).toBeUndefined();
  // This promise never settles, so only the deadline can end the wait.
  const late = loadCallCallerName(() => new Promise(() => {}));
  await jest.advanceTimersByTimeAsync(500);
  expect(await late).toBeUndefined();
});
