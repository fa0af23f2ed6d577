/*
 * Runs input for new and changed skills through the schemas and compares the refusals as texts; an
 * empty list means accepted.
 */
import * as v from 'valibot';
import { issueTexts } from '../shared/fields';
import { CreateAgentSkillInput, UpdateAgentSkillInput } from './skill';

/**
 * The rule reports the problem at content, even if the blank field is the description.
 */
const INCOMPLETE = 'content: Provide content (SKILL.md) or name + description (+ optional body)';

test.each([
  [{ content: '# Skill' }, []],
  [{ content: ' ', name: 'Tidy', description: 'Tidies up' }, []],
  [{ content: ' ' }, [INCOMPLETE]],
  [{ name: 'Tidy', description: ' ' }, [INCOMPLETE]],
])('a new skill of %j', (input, refused) => {
  expect(issueTexts(v.safeParse(CreateAgentSkillInput, input).issues ?? [])).toEqual(refused);
});

test('an update of a skill can clear its body, but must contain a change', () => {
  expect(v.is(UpdateAgentSkillInput, { skillId: 's', body: '' })).toBe(true);
  // The key is present here, but its undefined value does not count as a change.
  const { issues } = v.safeParse(UpdateAgentSkillInput, { skillId: 's', name: undefined });
  expect(issueTexts(issues ?? [])).toEqual(['content: Provide at least one field to update']);
});
