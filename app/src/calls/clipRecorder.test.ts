/*
 * Tests `recordClip` with a fake recorder and a fake clock. The loudness is a function of the time
 * since the test began, so the end of a recording can be checked to the millisecond. The other
 * test covers a turn that is aborted and a user who refuses the microphone.
 */
import { isMicrophoneAllowed, requestMicrophone } from '../platform/audioRecorder';
import { recordClip } from './clipRecorder';
import { createMicrophoneRequest } from './microphoneRequest';

const mockClip = { base64: 'AAAA', mimeType: 'audio/m4a' };
const mockRecorder = { level: (): number | undefined => undefined, isOn: false };
jest.mock('../platform/audioRecorder', () => ({
  requestMicrophone: jest.fn(async () => true),
  isMicrophoneAllowed: jest.fn(async () => false),
  async startAudioRecorder() {
    mockRecorder.isOn = true;
    const end = async () => {
      mockRecorder.isOn = false;
      return mockClip;
    };
    // Finishing and discarding do the same here, since `recordClip` also discards after it has
    // finished. `level` is looked up at each call, so a test can replace it.
    return { level: () => mockRecorder.level(), finish: end, discard: end };
  },
}));

// Starting at 0 makes `Date.now()` the time since the test began, which the level functions below
// rely on.
beforeEach(() => void jest.useFakeTimers({ now: 0 }));
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

// Levels are read every 200 ms. The sentence is heard from 1200 to 3000, and the sixth silent
// reading, at 4200, completes the 1200 ms of silence. The paused recorder delivers levels at 200
// and 400, so the missing ones after that count as silence, not as speech.
test.each<[what: string, level: (at: number) => number | undefined, endsAt: number, kept: boolean]>(
  [
    ['a sentence', (at) => (at > 1000 && at <= 3000 ? -20 : -60), 4200, true],
    ['silence', () => -60, 30_000, false],
    ['continuous speech', () => -20, 30_000, true],
    ['a device without level metering', () => undefined, 30_000, true],
    [
      'a recorder that pauses in the background',
      (at) => (at > 400 ? undefined : -60),
      30_000,
      false,
    ],
  ],
)('records %s', async (_what, level, endsAt, kept) => {
  mockRecorder.level = () => level(Date.now());
  // Stays undefined until the recording resolves, which tells "still running" from the null of a
  // silent clip.
  let clip: unknown;
  void recordClip(new AbortController().signal, createMicrophoneRequest()).then((recorded) => {
    clip = recorded;
  });
  await pass(endsAt - 1);
  expect([clip, mockRecorder.isOn]).toEqual([undefined, true]);
  await pass(1);
  expect([clip, mockRecorder.isOn]).toEqual([kept ? mockClip : null, false]);
});

test('returns nothing for an aborted turn, and fails without permission', async () => {
  mockRecorder.level = () => -20;
  const turn = new AbortController();
  const recorded = recordClip(turn.signal, createMicrophoneRequest());
  await pass(1000);
  turn.abort();
  expect(await recorded).toBeNull();
  expect(mockRecorder.isOn).toBe(false);

  // The user is asked once, and may change the answer in the settings of the system.
  jest.mocked(requestMicrophone).mockClear().mockResolvedValue(false);
  const mayListen = createMicrophoneRequest();
  const record = () => recordClip(new AbortController().signal, mayListen);
  for (let turns = 0; turns < 2; turns++)
    await expect(record()).rejects.toThrow('Allow microphone access to call a bot.');
  expect(requestMicrophone).toHaveBeenCalledTimes(1);
  // `requestMicrophone` still resolves to false, so the true below can only come from this later
  // check.
  jest.mocked(isMicrophoneAllowed).mockResolvedValue(true);
  expect(await mayListen()).toBe(true);
});
