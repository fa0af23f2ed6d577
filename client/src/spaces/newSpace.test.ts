/*
 * Follows a new space from its draft, through the steps and the request, to its creation. Draft
 * functions return the draft that the next call takes, so tests must carry on with the returned
 * value. The finished draft is combined with skills and templates into a request, which is then
 * sent with an attempts object that outlives a failure. The presets and the bakery template are
 * shared, and tests spread them into copies to vary them. The clock and the server are passed in
 * as plain functions.
 */
import type { EnvironmentPreset } from '@wemblix/schema/spaces';
import { aBot, aSpace } from '../testing';
import {
  addNewSpaceMember,
  chooseStartingPoint,
  createNewSpaceOnce,
  createNewSpaceStepGuard,
  editNewSpaceMember,
  isNewSpaceStepComplete,
  newSpaceAttempts,
  newSpaceDraft,
  newSpaceRequest,
  newSpaceSteps,
  removeNewSpaceMember,
  setSkillTaken,
  skillsTakenBy,
  TEAM_LEADER_KEY,
  teamSkillsOf,
} from '.';

const presets: EnvironmentPreset[] = [
  {
    id: 'marketing',
    label: 'Marketing',
    members: [{ name: 'Ivy', role: 'Posts', templateId: 'template-posts' }],
  },
  { id: 'other', label: 'Something else', members: [{ name: 'Max', role: '' }] },
];
/**
 * Fourteen bots are one more than a leader and a full team of twelve, so the limit takes effect.
 * None is marked as leader, which makes the first one lead.
 */
const bots = Array.from({ length: 14 }, (_, index) => ({
  name: `Bot ${index}`,
  role: `Role ${index}`,
  isLeader: false,
}));
const bakery = { id: 'bakery', name: 'Bakery', role: 'Bread for all', botCount: 14, bots };
const points = { presets, templates: [bakery] };
const marketing = { kind: 'preset', id: 'marketing' } as const;
const ofBakery = { kind: 'template', id: 'bakery' } as const;

test('a starting point fills in only what the user has not edited', () => {
  // A name of spaces counts as not edited, so the preset may fill it in.
  const chosen = chooseStartingPoint({ ...newSpaceDraft(), name: '  ' }, marketing, points);
  expect(chosen).toMatchObject({
    name: 'Marketing',
    purpose: 'Marketing',
    leaderName: 'Wemblet',
    team: [{ name: 'Ivy', role: 'Posts', templateId: 'template-posts' }],
  });
  const named = { ...chosen, name: 'Our shop' };
  // The purpose still holds what the preset filled in, so it is replaced, while the typed name
  // stays.
  const changed = chooseStartingPoint(named, ofBakery, points);
  expect(changed).toMatchObject({
    name: 'Our shop',
    purpose: 'Bread for all',
    leaderName: 'Bot 0',
  });
  // Bot 0 leads and bots 1 to 12 fill the team, which leaves out bot 13.
  expect(changed.team.map(({ spaceTemplateBot }) => spaceTemplateBot)).toEqual(
    Array.from({ length: 12 }, (_, index) => index + 1),
  );

  // Choosing the same starting point again deselects it. The team and the leader's name are reset,
  // but the purpose keeps its text.
  const undone = chooseStartingPoint(changed, ofBakery, points);
  expect(undone).toMatchObject({ name: 'Our shop', purpose: 'Bread for all', team: [] });
  expect(undone).toMatchObject({ start: undefined, leaderName: 'Wemblet' });

  // The label "Something else" would make no sensible name or purpose, so this preset contributes
  // just its team.
  const other = chooseStartingPoint(newSpaceDraft(), { kind: 'preset', id: 'other' }, points);
  expect(other).toMatchObject({ name: '', purpose: '', team: [{ name: 'Max' }] });
});

test('uses the leader of the template', () => {
  const led = { ...bakery, bots: bots.map((bot, index) => ({ ...bot, isLeader: index === 2 })) };
  const { leaderName, team } = chooseStartingPoint(newSpaceDraft(), ofBakery, {
    presets,
    templates: [led],
  });
  expect(leaderName).toBe('Bot 2');
  // These are positions in the template's list, not in the team: the leader's 2 is skipped and the
  // numbers after it do not move up.
  expect(team.slice(0, 3).map(({ spaceTemplateBot }) => spaceTemplateBot)).toEqual([0, 1, 3]);
});

test('limits the team to twelve bots, which all need a name', () => {
  let draft = newSpaceDraft();
  for (let count = 0; count < 12; count += 1) draft = addNewSpaceMember(draft);
  // At the limit the same draft object comes back, hence the comparison by identity.
  expect(addNewSpaceMember(draft)).toBe(draft);
  expect(isNewSpaceStepComplete('team', draft, true)).toBe(false);

  const [first, ...others] = draft.team;
  for (const { key } of others) draft = removeNewSpaceMember(draft, key);
  draft = editNewSpaceMember(draft, first!.key, { name: 'Ivy' });
  expect(isNewSpaceStepComplete('team', draft, true)).toBe(true);
  expect(isNewSpaceStepComplete('team', draft, false)).toBe(false);
  // Steps are judged separately: a finished team does not complete the purpose step.
  expect(isNewSpaceStepComplete('purpose', draft, true)).toBe(false);
});

const skill = (id: string, allSpaces: boolean) => ({
  kind: 'skill' as const,
  id,
  name: id,
  availability: { allSpaces, spaceIds: [] },
});

test('selects skills that are available in all spaces by default', () => {
  // The entry of the other kind is available in all spaces too. If it were kept, its id would show
  // up in Ivy's skills below.
  const skills = teamSkillsOf([
    skill('notes', true),
    skill('letters', false),
    { ...skill('server', true), kind: 'mcpServer' },
  ]);
  expect(newSpaceSteps(skills)).toEqual(['purpose', 'team', 'skills']);
  expect(newSpaceSteps([])).toEqual(['purpose', 'team']);

  let draft = chooseStartingPoint(newSpaceDraft(), marketing, points);
  // The two changes go in opposite directions: the leader loses a default skill, and Ivy gains one
  // that is off by default. Neither may affect the other bot.
  draft = setSkillTaken(draft, skills, TEAM_LEADER_KEY, 'notes', false);
  draft = setSkillTaken(draft, skills, draft.team[0]!.key, 'letters', true);
  expect(newSpaceRequest({ ...draft, proactiveStartHour: 6 }, skills, [])).toEqual({
    name: 'Marketing',
    purpose: 'Marketing',
    leader: { name: 'Wemblet', skillIds: [], proactiveStartHour: 6 },
    team: [
      {
        name: 'Ivy',
        role: 'Posts',
        templateId: 'template-posts',
        skillIds: ['notes', 'letters'],
      },
    ],
  });
  // With no skills to choose from, the ids are left unset, unlike the empty list above, which
  // records that the user deselected everything.
  expect(newSpaceRequest(draft, [], []).leader).toEqual({ name: 'Wemblet' });

  // The server rejects the whole request if there are more.
  const many = teamSkillsOf(Array.from({ length: 300 }, (_, index) => skill(`s${index}`, true)));
  expect(skillsTakenBy(newSpaceDraft(), many, TEAM_LEADER_KEY).size).toBe(200);
});

test('maps bots to those of the space template', () => {
  const draft = chooseStartingPoint(newSpaceDraft(), ofBakery, points);
  const request = newSpaceRequest(draft, [], [bakery]);
  expect(request).toMatchObject({ spaceTemplateId: 'bakery', leader: { name: 'Bot 0' } });
  expect(request.team?.[0]).toEqual({ name: 'Bot 1', role: 'Role 1', spaceTemplateBot: 1 });
  // The same draft without its template in the list loses the reference to the template's bot, but
  // keeps the name and role.
  expect(newSpaceRequest(draft, [], []).team?.[0]).toEqual({ name: 'Bot 1', role: 'Role 1' });
});

test('ignores taps right after a change of step', () => {
  let now = 0;
  const guard = createNewSpaceStepGuard(() => now);
  expect(guard.settled()).toBe(true);
  guard.changed();
  // The boundary is inclusive: 499 ms after the change is too early, 500 ms is enough.
  now = 499;
  expect(guard.settled()).toBe(false);
  now = 500;
  expect(guard.settled()).toBe(true);
});

test('finds the space after a lost response, and retries with the same idempotency key', async () => {
  const request = newSpaceRequest({ ...newSpaceDraft(), name: 'Garden' }, [], []);
  const spaces = [aSpace()];
  const keys: unknown[] = [];
  const access = {
    list: async () => ({ spaces: [...spaces] }),
    create: async ({ idempotencyKey }: { idempotencyKey?: string }) => {
      keys.push(idempotencyKey);
      // The first call makes nothing. The second makes the space but throws as well, so its result
      // can come just from reading the list again.
      if (keys.length > 1) {
        // The helper is listed before its parent, so taking the first bot as leader would give the
        // wrong id.
        const helper = aBot({ id: 'helper', parentBotId: 'leader' });
        spaces.push(
          aSpace({ id: 'garden', name: 'Garden', bots: [helper, aBot({ id: 'leader' })] }),
        );
      }
      throw new Error('Request timed out');
    },
  };
  const attempts = newSpaceAttempts();
  await expect(createNewSpaceOnce(attempts, access, request)).rejects.toThrow('timed out');
  expect(await createNewSpaceOnce(attempts, access, request)).toEqual({
    id: 'garden',
    leaderBotId: 'leader',
  });
  // Both calls carry the key held by the attempts object, which is why a retry has to reuse that
  // object.
  expect(keys).toEqual([attempts.key, attempts.key]);
});
