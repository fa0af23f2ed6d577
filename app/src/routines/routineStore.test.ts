/** @jest-environment node */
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
beforeEach(async () => {
  onError.mockClear();
  queryClient.clear();
  server = await signedInServer();
  await selectSpace('space-home');
  list = botRoutines('bot-otto');
  await loadBotRoutines(list);
});
afterEach(() => server.stop());

const shown = () =>
  queryClient.getQueryData<Routine[]>(list.query.queryKey)?.find(({ id }) => id === ROUTINE_ID);
const onServer = () => server.world.routines.find(({ id }) => id === ROUTINE_ID);
const calls = (path: string) => server.requests.filter((request) => request.path === path).length;
const turn = (active: boolean) => setRoutineActive(list, onServer()!, active, onError);
const isUntil = async (isTrue: () => boolean) => {
  while (!isTrue()) await new Promise((resolve) => setTimeout(resolve, 5));
};

test('the last of several quick switches holds, and no load takes it back', async () => {
  const answerLoad = server.holdAnswers('routines/list');
  const earlier = loadBotRoutines(list);
  await isUntil(() => calls('routines/list') === 2);
  const answer = server.holdAnswers('routines/update');
  turn(false);
  await isUntil(() => shown()?.active === false);
  await isUntil(() => calls('routines/update') === 1);
  turn(true);
  turn(false);
  turn(true);
  await isUntil(() => shown()?.active === true);
  await loadBotRoutines(list);
  await loadBotRoutines(list);
  answerLoad();
  await earlier;
  expect(calls('routines/list')).toBe(2);
  expect(shown()?.active).toBe(true);

  answer();
  await isUntil(() => calls('routines/list') === 3);
  expect(calls('routines/update')).toBe(2);
  expect(onServer()?.active).toBe(true);
  expect(onError).not.toHaveBeenCalled();
});

test('a switch that can not be saved goes back, unless only the response was lost', async () => {
  server.failNext('routines/update', { status: 400 });
  turn(false);
  await isUntil(() => onError.mock.calls.length > 0);
  await isUntil(() => calls('routines/list') === 2);
  expect(shown()?.active).toBe(true);

  server.failNext('routines/update', 'cutAfter');
  turn(false);
  await isUntil(() => calls('routines/update') === 3);
  // It waits for the end of the write.
  await loadBotRoutines(list);
  await isUntil(() => calls('routines/list') === 3);
  expect(shown()?.active).toBe(false);
  expect(onError).toHaveBeenCalledTimes(1);
});

test('a switch reaches its bot, whichever space is chosen meanwhile', async () => {
  const go = server.hold('routines/update');
  turn(false);
  turn(true);
  turn(false);
  await selectSpace('space-studio');
  go();
  await isUntil(() => onServer()?.active === false);
  const spaces = server.requests
    .filter(({ path }) => path === 'routines/update')
    .map(({ headers }) => headers['x-wemblet-space-id']);
  expect(new Set(spaces)).toEqual(new Set(['space-home']));
});

test('a deletion whose answer was lost has worked', async () => {
  server.failNext('routines/remove', 'cutAfter');
  await removeBotRoutine(list, ROUTINE_ID);
  expect(shown()).toBeUndefined();
  expect(onServer()).toBeUndefined();
});
