import type { NewSpaceDraft, TeamSkill } from './newSpaceDraft';

export type NewSpaceStep = 'purpose' | 'team' | 'skills';

export const newSpaceSteps = (skills: readonly TeamSkill[]): NewSpaceStep[] =>
  skills.length > 0 ? ['purpose', 'team', 'skills'] : ['purpose', 'team'];

/** Can the user go on? Whether a step follows the team is known only once the skills have loaded. */
export function isNewSpaceStepComplete(
  step: NewSpaceStep,
  { name, leaderName, team }: NewSpaceDraft,
  areItemsLoaded: boolean,
): boolean {
  const isNamed = (text: string) => text.trim() !== '';
  if (step === 'purpose') return isNamed(name);
  if (step === 'team')
    return areItemsLoaded && isNamed(leaderName) && team.every((bot) => isNamed(bot.name));
  return true;
}

/** How long after a change of step its buttons take no press: a double tap was meant for the last one. */
export const NEW_SPACE_STEP_SETTLE_MS = 500;

export function createNewSpaceStepGuard(now = () => performance.now()) {
  let changedAt = Number.NEGATIVE_INFINITY;
  return {
    changed() {
      changedAt = now();
    },
    settled: () => now() - changedAt >= NEW_SPACE_STEP_SETTLE_MS,
  };
}
