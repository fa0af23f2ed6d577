/** @jest-environment node */
import { waitFor } from '@testing-library/react-native';
import type { Routine } from '@wemblix/schema/routines';

import type { LocalServer } from '../../../localServer/src';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { selectSpace } from '../session/spaceSelection';
import {
  type BotRoutines,
  botRoutines,
  loadBotRoutines,
  removeBotRoutine,
  setRoutineActive,
} from './routineStore';

const ROUTINE_ID = 'routine-bills';

let server: LocalServer;
let list: BotRoutines;
const onError = jest.fn();
// The query cache is shared by all tests, so it is emptied first. The load at the end is the first
// request to `routines/list`, which is why the tests count on from 2.
beforeEach(async () => {
  onError.mockClear();
  queryClient.clear();
  server = await signedInServer();
  await selectSpace('space-home');
  list = botRoutines('bot-otto');
  await loadBotRoutines(list);
});
afterEach(() => server.stop());

/**
 * What the app would display, read from the query cache; `onServer` reads the stored state to
 * compare it with.
 */
const shown = () =>
  queryClient.getQueryData<Routine[]>(list.query.queryKey)?.find(({ id }) => id === ROUTINE_ID);
const onServer = () => server.world.routines.find(({ id }) => id === ROUTINE_ID);
const calls = (path: string) => server.requests.filter((request) => request.path === path).length;
const setActive = (active: boolean) => setRoutineActive(list, onServer()!, active, onError);

test('saves the last of several quick changes, which no stale response overwrites', async () => {
  // The answer to this load is held back until it is outdated by the changes below.
  const releaseLoad = server.holdAnswers('routines/list');
  const earlier = loadBotRoutines(list);
  await waitFor(() => expect(calls('routines/list')).toBe(2));
  const releaseUpdate = server.holdAnswers('routines/update');
  setActive(false);
  // The cache changes at once, although the answer to the update is still held back.
  await waitFor(() => expect(shown()?.active).toBe(false));
  await waitFor(() => expect(calls('routines/update')).toBe(1));
  // Made while the first update is pending. Only the final value is sent afterwards, which makes
  // two updates for four changes.
  setActive(true);
  setActive(false);
  setActive(true);
  await waitFor(() => expect(shown()?.active).toBe(true));
  // While a change is being saved, loading sends no request, so the count below is still 2.
  await loadBotRoutines(list);
  await loadBotRoutines(list);
  releaseLoad();
  await earlier;
  expect(calls('routines/list')).toBe(2);
  expect(shown()?.active).toBe(true);

  releaseUpdate();
  // The list is read again once the changes are saved.
  await waitFor(() => expect(calls('routines/list')).toBe(3));
  expect(calls('routines/update')).toBe(2);
  expect(onServer()?.active).toBe(true);
  expect(onError).not.toHaveBeenCalled();
});

test('reverts a switch that can’t be saved, unless only the response was lost', async () => {
  server.failNext('routines/update', { status: 400 });
  setActive(false);
  await waitFor(() => expect(onError).toHaveBeenCalled());
  await waitFor(() => expect(calls('routines/list')).toBe(2));
  // The switch is back at the value that the server kept.
  expect(shown()?.active).toBe(true);

  server.failNext('routines/update', 'cutAfter');
  setActive(false);
  // One rejected update from above, plus two for this change: the one whose response was lost and
  // its repetition.
  await waitFor(() => expect(calls('routines/update')).toBe(3));
  // Waits until the write has completed.
  await loadBotRoutines(list);
  await waitFor(() => expect(calls('routines/list')).toBe(3));
  expect(shown()?.active).toBe(false);
  // Still the one call from the rejected update.
  expect(onError).toHaveBeenCalledTimes(1);
});

test('updates the routine in its own space, whichever one is selected meanwhile', async () => {
  const go = server.hold('routines/update');
  setActive(false);
  setActive(true);
  setActive(false);
  await selectSpace('space-studio');
  go();
  await waitFor(() => expect(onServer()?.active).toBe(false));
  // Compared as a set, since the number of updates doesn't matter here, only that each one names
  // the original space.
  const spaces = server.requests
    .filter(({ path }) => path === 'routines/update')
    .map(({ headers }) => headers['x-wemblet-space-id']);
  expect(new Set(spaces)).toEqual(new Set(['space-home']));
});

test('treats a deletion whose response was lost as successful', async () => {
  server.failNext('routines/remove', 'cutAfter');
  // A rejected promise would fail the test here, so the lost response must not surface as an
  // error.
  await removeBotRoutine(list, ROUTINE_ID);
  expect(shown()).toBeUndefined();
  expect(onServer()).toBeUndefined();
});
