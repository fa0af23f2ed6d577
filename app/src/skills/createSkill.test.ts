/*
 * Runs createSkill against a local server that can drop or delay its answers, then compares the
 * skills named rota that the server holds. The calls of one test share an attempts object, which
 * is what ties a retry to the try before it.
 */
import type { LocalServer } from '../../../localServer/src';
import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import { createSkill } from './createSkill';

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(() => server.stop());

const document = (steps: string) => `---\nname: rota\ndescription: Plans\n---\n${steps}`;
const created = () =>
  server.world.skills.list().flatMap(({ name, content }) => (name === 'rota' ? [content] : []));

test('creates a skill only once after lost responses', async () => {
  const attempts = {};
  await expect(createSkill(rpc, 'Plans', attempts)).rejects.toThrow('SKILL.md needs a name');
  server.failNext('agentSkills/create', 'cutAfter');
  await createSkill(rpc, document('Ask.'), attempts);
  expect(created()).toEqual([document('Ask.')]);

  // The check fails, too: only the next attempt can find the skill.
  server.failNext('agentSkills/create', 'cutAfter');
  const release = server.hold('agentSkills/create');
  const creating = createSkill(rpc, document('Ask twice.'), attempts);
  // The status 500 is armed only after this list call is answered, so a list request already under
  // way doesn't use it up. The check that follows the lost creation response then meets it.
  await rpc('agentSkills/list');
  server.failNext('agentSkills/list', { status: 500 });
  release();
  await expect(creating).rejects.toThrow();
  await createSkill(rpc, document('Ask twice.'), attempts);
  expect(created()).toEqual([document('Ask.'), document('Ask twice.')]);
});

test('does not change a skill of the same name that a bot has created meanwhile', async () => {
  const attempts = {};
  server.failNext('agentSkills/create', 'cutBefore');
  await expect(createSkill(rpc, document('Ask.'), attempts)).rejects.toThrow();
  await rpc('agentSkills/create', { content: document('Of a bot') });
  await createSkill(rpc, document('Ask.'), attempts);
  // The bot's skill is also new since the first try and has the same name, but its content
  // differs, so it isn't taken for the requested one and a second skill is made.
  expect(created()).toEqual([document('Of a bot'), document('Ask.')]);
});
