/*
 * Covers how the error of a run is read, shown and resolved, from the hooks to the notice, the
 * sheet and the bar of a paused bot. Navigation, model settings and alerts are replaced by mocks,
 * so the tests check what was requested without leaving the screen. Within a test the steps build
 * on each other: a rerender keeps the state of the hook, which is what several of the checks are
 * about.
 */
import { act, render, renderHook, screen, userEvent } from '@testing-library/react-native';
import { aRun } from '@wemblix/client/testing';
import type { Run } from '@wemblix/schema/routines';
import { router } from 'expo-router';
import { Alert, AppState } from 'react-native';

import { openModelSettings } from '../outbox/outboxRunner';
import { ThreadErrorNotice, ThreadFetchErrorNotice } from '../runs/runErrorNotice';
import { useRunError } from '../runs/runErrorReading';
import { RunErrorSheet } from '../runs/runErrorSheet';
import { useThreadRunError } from './threadRunError';
import { PausedBar } from './writing/pausedBar';

// Jest moves these mocks above the imports, so the modules under test receive them too.
jest.mock('../outbox/outboxRunner', () => ({ openModelSettings: jest.fn() }));
jest.mock('expo-router', () => ({ router: { navigate: jest.fn() } }));
const alert = jest.spyOn(Alert, 'alert').mockImplementation(() => {});

/**
 * own is spread last, so a test can override the status and the error as well.
 */
const failed = (error: string, own: Partial<Run> = {}) => aRun({ status: 'failed', error, ...own });
const MODEL = '404: {"error":{"message":"Model not found"}}';
const KEY = '401: {"error":{"message":"Invalid API key"}}';
const DAY_MS = 86_400_000;
/**
 * Keeps the first ten characters, which are the calendar day in UTC without a time.
 */
const inDays = (days: number) => new Date(Date.now() + days * DAY_MS).toISOString().slice(0, 10);

// Clears the recorded calls but keeps the implementations: alerts stay silent, and no test passes
// because of a call from an earlier one.
beforeEach(() => jest.clearAllMocks());

test('offers an action that resolves the error of a failed run', async () => {
  const { result, rerender } = await renderHook(
    ({ run, managed }: { run: Run; managed?: boolean }) =>
      useThreadRunError(run, undefined, { modelsManaged: managed }),
    { initialProps: { run: failed(MODEL) } as { run: Run; managed?: boolean } },
  );
  expect(result.current.runErrorAction?.label).toBe('Change model');
  await act(() => result.current.setDetailsOpen(true));
  expect(result.current.detailsOpen).toBe(true);
  // The action closes the details before it navigates. The bot id expected below is the one that
  // aRun gives a run by default.
  await act(() => result.current.runErrorAction?.onPress());
  expect(result.current.detailsOpen).toBe(false);
  expect(router.navigate).toHaveBeenCalledWith({
    pathname: '/bot-settings',
    params: { botId: 'bot-mira', focus: 'model' },
  });

  await act(() => result.current.setDetailsOpen(true));
  // The details were open for the previous run. The new id no longer matches the stored one, so
  // they close without a call of setDetailsOpen.
  await rerender({ run: failed(KEY, { id: 'run-2' }) });
  expect(result.current.detailsOpen).toBe(false);
  expect(result.current.runErrorAction?.label).toBe('Replace key');
  await act(() => result.current.runErrorAction?.onPress());
  expect(openModelSettings).toHaveBeenCalled();

  // With managed models the same key error still exists, but it offers no action.
  await rerender({ run: failed(KEY), managed: true });
  expect(result.current.runErrorAction).toBeUndefined();
  await rerender({ run: aRun() });
  expect(result.current.normalizedRunError).toBeUndefined();
});

test('a retry delay starts when the run ends, or when its error arrives', async () => {
  const now = Date.now();
  // The delay is in seconds: 259200 / 86400 = 3 days.
  const error = '429: {"error":{"message":"Quota exceeded. retry-after: 259200"}}';
  const { result, rerender } = await renderHook(
    ({ run }: { run: Run }) => useThreadRunError(run, undefined),
    { initialProps: { run: aRun() } as { run: Run } },
  );
  // The clock moves before the failure arrives. Without completedAt the delay counts from that
  // arrival, so 1 + 3 days give now + 4 days. With completedAt it counts from the end of the run,
  // which gives now + 3 days.
  const clock = jest.spyOn(Date, 'now').mockReturnValue(now + DAY_MS);
  await rerender({ run: failed(error, { completedAt: null }) });
  expect(result.current.normalizedRunError?.resetAt).toBe(now + 4 * DAY_MS);
  const completedAt = new Date(now).toISOString();
  await rerender({ run: failed(error, { completedAt }) });
  expect(result.current.normalizedRunError?.resetAt).toBe(now + 3 * DAY_MS);
  clock.mockRestore();
});

test('omits a reset date that has passed', async () => {
  // Fake timers must be active before the hook renders, so that it reads the clock that is moved
  // below.
  jest.useFakeTimers();
  const text = `402: {"error":{"message":"Daily limit reached. Resets ${inDays(1)}"}}`;
  const { result, unmount } = await renderHook(() => useRunError(text));
  expect(result.current?.summary).toMatch(/Resets/);
  // Timers stop while the device sleeps.
  await act(async () => {
    // Moves the clock without firing any timer, so the date can disappear only through the
    // listeners called next.
    jest.setSystemTime(Date.now() + DAY_MS);
    for (const [, notify] of jest.mocked(AppState.addEventListener).mock.calls) notify('active');
  });
  expect(result.current?.summary).not.toMatch(/Resets/);
  // Unmounts while the timers are still fake, so that the cleanup meets the same timers that the
  // hook started with.
  await unmount();
  jest.useRealTimers();
});

test('the notice shows the time of the next reset, and a button for details', async () => {
  const onDetails = jest.fn();
  const resetAt = Date.now() + DAY_MS;
  await render(
    <ThreadErrorNotice summary="Out of credit" resetAt={resetAt} onDetails={onDetails} />,
  );
  // getByText throws if nothing matches, so it needs no expect.
  screen.getByText(/^Resets/);
  await userEvent.press(screen.getByRole('button', { name: 'Details' }));
  expect(onDetails).toHaveBeenCalled();
  // Without a summary there is no button, even though onDetails is given.
  await screen.rerender(<ThreadErrorNotice error="Away" onDetails={onDetails} />);
  expect(screen.queryByRole('button')).toBeNull();
  await screen.rerender(<ThreadFetchErrorNotice error="Away" showingSaved />);
  screen.getByText("Couldn't refresh — showing the last loaded messages.");
});

test('the sheet shows the error of the provider under "Technical details"', async () => {
  await render(<RunErrorSheet details={KEY} onClose={() => {}} />);
  screen.getByText('The provider refused the key this bot used for its reply.');
  // The status code stays out of view until the section is opened.
  expect(screen.queryByText('401')).toBeNull();
  await userEvent.press(screen.getByRole('button', { name: 'Technical details' }));
  screen.getByText('401');
  screen.getByText('Invalid API key');
});

test('shows an error if a paused bot cannot be resumed', async () => {
  const onResume = jest.fn().mockRejectedValueOnce(new Error('Not now'));
  await render(<PausedBar onResume={onResume} />);
  await userEvent.press(screen.getByRole('button', { name: 'Resume' }));
  // Compares the title and the message; further arguments of the alert are left out.
  expect(alert.mock.lastCall?.slice(0, 2)).toEqual(['Could not update chat', 'Not now']);
  // Without a handler, the bar offers no button.
  await screen.rerender(<PausedBar />);
  expect(screen.queryByRole('button')).toBeNull();
});
