/*
 * Renders the card with a call put straight into the real call store, then checks what a user
 * would see or what reaches the mocked native side. The mocks replace keep-awake, the microphone
 * check, notifications and the server, while fake timers control all waiting. Since the store is
 * shared by the module, each test sets its own call and the cleanup removes it again.
 */
import { act, render, screen } from '@testing-library/react-native';

import { isMicrophoneAllowed } from '../platform/audioRecorder';
import { connectOfflineErrors } from '../ui/offlineError';
import { CallCard } from './callCard';
import { type CallSessionSnapshot, getSnapshot, setCallSession } from './callStore';

/**
 * Jest lifts `jest.mock` above the imports and lets its factories refer only to outside variables
 * whose names begin with `mock`. These are read when the mocked functions run, after they have
 * been initialised.
 */
const mockAwake = { isOn: false };
jest.mock('../platform/keepAwake', () => ({
  keepScreenAwake() {
    mockAwake.isOn = true;
    return () => {
      mockAwake.isOn = false;
    };
  },
}));
jest.mock('../platform/audioRecorder', () => ({ isMicrophoneAllowed: jest.fn(async () => false) }));
const mockNative = { startCall: jest.fn(async () => true), stopCall: jest.fn(async () => {}) };
jest.mock('../notifications/nativeNotifications', () => ({
  nativeNotifications: () => mockNative,
}));
jest.mock('../server/procedureCall', () => ({ rpc: async () => ({ name: 'Ada' }) }));

const call: CallSessionSnapshot = {
  botId: 'mira',
  botName: 'Mira',
  botColor: '',
  spaceId: null,
  phase: 'listening',
  muted: false,
  transcriptOpen: false,
  caption: '',
  heard: '',
  exchanges: [],
};
/**
 * The async variant also lets pending promises settle between timers, so `pass(0)` is enough for
 * resolved mocks to reach the screen.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

beforeEach(() => void jest.useFakeTimers());
afterEach(() => act(() => setCallSession(undefined)));

async function show(changes: Partial<CallSessionSnapshot> = {}) {
  setCallSession({ ...call, ...changes });
  await render(<CallCard />);
  await pass(0);
}

// `undefined` means that no output button is expected; `filter(Boolean)` then drops it from the
// list. An unset `speaker` and `false` differ: with a computer available, they give "Speaker" and
// "Earpiece".
test.each<[changes: Partial<CallSessionSnapshot>, output: string | undefined]>([
  [{}, undefined],
  [{ speaker: true }, 'Speaker'],
  [{ computerAvailable: true }, 'Speaker'],
  [{ computerAvailable: true, speaker: false }, 'Earpiece'],
  [{ onComputer: true, speaker: true }, 'Computer'],
])('a call with %j offers the output "%s"', async (changes, output) => {
  await show(changes);
  const labels = screen.getAllByRole('button').map((button) => button.props.accessibilityLabel);
  expect(labels).toEqual(
    ['On a call with Mira', 'Settings', 'Transcript', output, 'Mute', 'Hang up'].filter(Boolean),
  );
  screen.getByText('A');
});

test('the transcript shows the last lines, without repeating the current words', async () => {
  const exchanges = Array.from({ length: 7 }, (_, index) => ({
    role: 'user' as const,
    text: `Line ${index + 1}`,
  }));
  await show({ transcriptOpen: true, exchanges, heard: 'Line 7' });
  expect(screen.getAllByText(/^Line/).map(({ children }) => children[0])).toEqual([
    ...['Line 4', 'Line 5', 'Line 6', 'Line 7'],
  ]);
});

test('"Could not reach the server" disappears with the next response', async () => {
  // Replaced by the callback that the offline handling passes in; calling it later simulates a
  // response from the server.
  let respond = () => {};
  connectOfflineErrors((onResponse) => {
    respond = onResponse;
    return () => {};
  });
  await show({ caption: 'Could not reach the server' });
  await act(() => respond());
  expect(getSnapshot()?.caption).toBe('');
});

test('the screen stays on until the call can run in the background', async () => {
  await show();
  await pass(3000);
  expect(mockNative.startCall).not.toHaveBeenCalled();
  expect(mockAwake.isOn).toBe(true);
  // The store stays unchanged here, so the permission has to be noticed while time passes.
  jest.mocked(isMicrophoneAllowed).mockResolvedValue(true);
  await pass(3000);
  expect(mockNative.startCall).toHaveBeenCalledWith('Mira');
  expect(mockAwake.isOn).toBe(false);
  await act(() => setCallSession(undefined));
  await pass(0);
  expect(mockNative.stopCall).toHaveBeenCalled();
});
