import type { NewSpaceDraft, TeamSkill } from './newSpaceDraft';

export type NewSpaceStep = 'purpose' | 'team' | 'skills';

export const newSpaceSteps = (skills: readonly TeamSkill[]): NewSpaceStep[] =>
  skills.length > 0 ? ['purpose', 'team', 'skills'] : ['purpose', 'team'];

/** The team step needs the loaded skills, which determine whether another step follows. */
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

/** The second tap of a double tap was meant for the previous step and must be ignored. */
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
