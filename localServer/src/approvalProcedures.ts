/*
 * Reads and changes how actions get approved, the rules for it, and which settings a space
 * overrides. Each handler fetches a settings object from the world, by scope or by space, and
 * changes it in place, so later calls see the result.
 */
import { done, signedIn } from './context';
import { autoReviewSettings, setRule } from './ownSettings';
import { createVault } from './vault';

const { approvalRules, autoReview, spaceSettings } = signedIn;

export const approvalProcedures = {
  autoReview: {
    get: autoReview.get.handler(({ context: { world, spaceId }, input }) => {
      const { approvalMode } = world.settings.of(input?.scope, spaceId);
      return autoReviewSettings(approvalMode, world.settings.hasChecker);
    }),
    set: autoReview.set.handler(({ context: { world, spaceId }, input }) => {
      const settings = world.settings.of(input.scope, spaceId);
      // A missing mode keeps the current one, and the reply then just reports it.
      settings.approvalMode = input.mode ?? settings.approvalMode;
      return autoReviewSettings(settings.approvalMode, world.settings.hasChecker);
    }),
  },

  approvalRules: {
    list: approvalRules.list.handler(
      ({ context: { world, spaceId }, input }) =>
        world.settings.of(input?.scope, spaceId).approvalRules,
    ),
    set: approvalRules.set.handler(({ context: { world, spaceId }, input }) => {
      // The scope only selects whose settings are changed; it is not stored in the rule.
      const { scope, ...rule } = input;
      return setRule(world.settings.of(scope, spaceId).approvalRules, rule);
    }),
    remove: approvalRules.remove.handler(({ context: { world, spaceId }, input }) => {
      const settings = world.settings.of(input.scope, spaceId);
      // Assigns a new array, so a list fetched earlier doesn't change. An unknown id removes
      // nothing.
      settings.approvalRules = settings.approvalRules.filter(({ id }) => id !== input.id);
      return done;
    }),
  },

  spaceSettings: {
    overrides: spaceSettings.overrides.handler(({ context: { world, spaceId } }) => [
      ...world.settings.ofSpace(spaceId).overrides,
    ]),
    setOverride: spaceSettings.setOverride.handler(({ context: { world, spaceId }, input }) => {
      const settings = world.settings.ofSpace(spaceId);
      if (input.enabled) settings.overrides.add(input.setting);
      else settings.overrides.delete(input.setting);
      // Disabling the override deletes the space's own vault.
      if (input.setting === 'credentials' && !input.enabled) settings.vault = createVault();
      // Returns a copy as an array, so the caller can't change the stored set.
      return [...settings.overrides];
    }),
  },
};
