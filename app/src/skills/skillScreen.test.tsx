/*
 * Drives the skill editor inside a router against a local server and compares what the screen
 * shows with what the server stores. Before each test a skill is created and opened on top of the
 * home route, so going back leads there. Edits arrive either by typing or directly in the server's
 * data, which plays the part of another writer. The query cache outlives a test, so it is cleared
 * afterwards.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { AppState, Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { rpc } from '../server/procedureCall';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { SkillScreen } from './skillScreen';

const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  skill: SkillScreen,
  other: () => <Text>Other</Text>,
};
const document = (steps: string) => `---\nname: rota\ndescription: Plans\n---\n${steps}`;
const CHANGED = 'This has been changed since. Open it again.';

let server: LocalServer;
let skillId: string;
beforeEach(async () => {
  server = await signedInServer();
  skillId = (await rpc('agentSkills/create', { content: document('Ask.') })).id;
  await renderRouter(routes, { initialUrl: '/' });
  // renderRouter turns on fake timers, but the requests and the waiting below need real time to
  // pass, so this has to come after it.
  jest.useRealTimers();
  await act(() => router.push({ pathname: '/skill', params: { id: skillId } }));
  await screen.findByDisplayValue(document('Ask.'));
});
afterEach(async () => {
  queryClient.clear();
  await server.stop();
});

const stored = () => server.world.skills.find(skillId).content;
const change = (steps: string) => server.world.skills.change(skillId, document(steps));
const type = (steps: string) =>
  fireEvent.changeText(screen.getByLabelText('SKILL.md'), document(steps));
/**
 * Delete is disabled while the editor is busy, so its being enabled again marks the end of a save,
 * successful or not. This works only for an existing skill, since a new one has no such button.
 */
async function save() {
  await fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  await waitFor(() => expect(screen.getByRole('button', { name: 'Delete' })).toBeEnabled());
}

test('replaces the changes of somebody else only at the second attempt', async () => {
  await type('Ask twice.');
  change('Of a bot');
  // Returning to the screen loads the skill again.
  await act(() => router.push('/other'));
  const reads = server.requests.length;
  await act(() => router.back());
  await waitFor(() => expect(server.requests.length).toBeGreaterThan(reads));
  await save();
  screen.getByText(CHANGED);
  expect(stored()).toBe(document('Of a bot'));
  screen.getByDisplayValue(document('Ask twice.'));

  // The refused save has made the bot's content a known one, so it no longer stands in the way.
  await save();
  expect(stored()).toBe(document('Ask twice.'));
  await type('Ask again.');
  await save();
  expect(stored()).toBe(document('Ask again.'));
  expect(screen.queryByText(CHANGED)).toBeNull();
});

test('saves further edits after lost responses', async () => {
  await type('Ask twice.');
  // The server carries out the update although its answers are lost. It then holds 'Ask twice.',
  // which the next save must recognize as the user's own text.
  server.failNext('agentSkills/update', 'cutAfter', 'cutAfter');
  await save();
  screen.getByText('Could not reach the server');
  await type('Ask again.');
  await save();
  expect(screen.queryByRole('alert')).toBeNull();
  expect(stored()).toBe(document('Ask again.'));
});

test('keeps a document that is too long for the server', async () => {
  // The front matter comes on top of these 100,000 characters, so the text is over the limit and
  // is refused before any request.
  await type('x'.repeat(100_000));
  await save();
  screen.getByText('SKILL.md (over 100,000)');
  expect(stored()).toBe(document('Ask.'));
  await type('Ask twice.');
  await save();
  expect(stored()).toBe(document('Ask twice.'));
});

test('a new skill that was saved in the background is not edited again', async () => {
  await act(() => router.back());
  const open = () => act(() => router.push('/skill'));
  // Has to be in place before the screen opens, since the spy records only listeners added from
  // then on.
  const listen = jest.spyOn(AppState, 'addEventListener');
  await open();
  await type('In the background.');
  AppState.currentState = 'background';
  await act(async () => {
    for (const [, listener] of listen.mock.calls) listener('background');
  });
  await fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  await screen.findByText('Home');
  AppState.currentState = 'active';
  await open();
  // Gives a late restore 50 ms to appear. Without the wait, the text could be absent merely
  // because it was too early.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(screen.queryByDisplayValue(document('In the background.'))).toBeNull();
});
