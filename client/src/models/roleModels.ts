/*
 * Turns the models of a role into what a picker shows, and a pick back into an update.
 * `rolePickerChoices` builds the entries and the selected key for a slot, taking names from the
 * catalog or the backup options. `pickedModelPatch` then places the chosen model, leaving it in
 * the role once. Numeric slots index the list from `roleModels`, where the primary, if set, is at
 * 0. Nothing here holds state or changes its input.
 */
import {
  backupChoiceKey,
  type ModelBackupOption,
  type ModelCatalogEntry,
  type ModelRole,
  type ModelRoleChoice,
  type ModelRoleUpdate,
  type ModelRoleView,
  modelRoleChoiceKey,
  OPENAI_COMPATIBLE_PROVIDER_ID,
  withConnectionName,
} from '@wemblix/schema/models';
import type { ModelChoice } from './catalog';
import { modelRoleListPatch } from './roleSettings';

/** Position of a model in a role: the primary one, a new fallback, or the index of a fallback. */
export type RoleSlot = 'primary' | 'fallback' | number;

/**
 * Key of the entry for the deployment's default model. It isn't built from a provider and model,
 * so code that handles a pick has to check for it first.
 */
export const DEFAULT_MODEL_KEY = 'default';

/** The primary model, if set, followed by the fallbacks. */
export const roleModels = ({ primary, backups }: ModelRoleView): ModelRoleChoice[] =>
  primary ? [primary, ...backups] : backups;

/** Sources for the names of a role's models. */
export interface RoleNames {
  catalog: readonly ModelCatalogEntry[];
  options: readonly ModelBackupOption[];
}

export const catalogEntryOf = (
  catalog: readonly ModelCatalogEntry[],
  { provider, modelId }: ModelRoleChoice,
) => catalog.find((model) => model.provider === provider && model.id === modelId);

const optionOf = (options: readonly ModelBackupOption[], choice: ModelRoleChoice) =>
  options.find((option) => backupChoiceKey(option) === backupChoiceKey(choice));

/**
 * The catalog's label wins, then that of a matching option; a model found in neither still shows
 * its raw id.
 */
export const roleModelLabel = ({ catalog, options }: RoleNames, choice: ModelRoleChoice): string =>
  catalogEntryOf(catalog, choice)?.label ?? optionOf(options, choice)?.label ?? choice.modelId;

export const roleProviderName = (
  { catalog, options }: RoleNames,
  choice: ModelRoleChoice,
  providers: readonly { id: string; name: string }[],
): string =>
  catalogEntryOf(catalog, choice)?.providerName ??
  optionOf(options, choice)?.providerName ??
  providers.find(({ id }) => id === choice.provider)?.name ??
  choice.provider;

/** Selectable thinking levels for the primary model of the main role. */
export function roleThinkingLevels(
  role: ModelRole,
  { primary }: ModelRoleView,
  catalog: readonly ModelCatalogEntry[],
) {
  // An empty list means that there is no level to choose, which also covers a primary that the
  // catalog doesn't contain.
  if (role !== 'main' || !primary || primary.provider === OPENAI_COMPATIBLE_PROVIDER_ID) return [];
  const levels = catalogEntryOf(catalog, primary)?.thinkingLevels ?? [];
  return levels.filter((level) => level !== 'off');
}

/**
 * Index 0 is the primary only while one is set. Without it, `roleModels` starts with the
 * fallbacks, so 0 is the first fallback.
 */
const isPrimarySlot = ({ primary }: ModelRoleView, slot: RoleSlot) =>
  slot === 'primary' || (slot === 0 && primary !== null);

interface RolePicker extends RoleNames {
  role: ModelRole;
  settings: ModelRoleView;
  slot: RoleSlot;
  /** The selected model. */
  current: ModelRoleChoice | undefined;
  /** Whether the default model of the deployment can be selected. */
  offersDefault: boolean;
}

/** The choices for a slot, with the key of the selected one. */
export function rolePickerChoices(picker: RolePicker): {
  selectedKey: string;
  choices: ModelChoice[];
} {
  const { role, settings, slot, options, current, offersDefault } = picker;
  const models = roleModels(settings);
  const { deploymentPrimary } = settings;
  const isDefaultOffered =
    offersDefault && (role === 'approval' || role === 'computer') && isPrimarySlot(settings, slot);
  // Stays empty if the deployment has no primary model, even where the default could be offered.
  const standard =
    isDefaultOffered && deploymentPrimary
      ? [{ key: DEFAULT_MODEL_KEY, label: roleModelLabel(picker, deploymentPrimary) }]
      : [];

  // A model with a credential is compared by the role key. One without is compared by the backup
  // key, the same key `optionOf` uses to find its option.
  const isTaken = (option: ModelBackupOption) =>
    models.some((model) =>
      model.credentialId
        ? modelRoleChoiceKey(model) === modelRoleChoiceKey(option)
        : backupChoiceKey(model) === backupChoiceKey(option),
    );
  // Only a new fallback hides models already in the role. Other slots keep them on offer, since
  // `pickedModelPatch` removes the duplicate when one is picked.
  const offered = slot === 'fallback' ? options.filter((option) => !isTaken(option)) : options;
  // A stored model without a credential is swapped for its matching option, so that `selectedKey`
  // equals the key of an offered entry and the picker can mark it.
  const marked = current && !current.credentialId ? optionOf(options, current) : undefined;
  const selected = marked ?? current;
  return {
    selectedKey: selected ? modelRoleChoiceKey(selected) : (standard[0]?.key ?? ''),
    choices: [
      ...standard,
      ...offered.map((option) => ({
        key: modelRoleChoiceKey(option),
        provider: option.provider,
        modelId: option.modelId,
        label: withConnectionName(option.label, option.connectionName),
        modelLabel: option.label,
        providerLabel: option.connectionName,
      })),
    ],
  };
}

/** The update that assigns a model to a slot, and removes it from any other. */
export function pickedModelPatch(
  settings: ModelRoleView,
  slot: RoleSlot,
  picked: ModelRoleChoice,
): ModelRoleUpdate {
  const key = modelRoleChoiceKey(picked);
  const isOther = (model: ModelRoleChoice) => modelRoleChoiceKey(model) !== key;
  // The former primary is replaced, not moved down: with a, b, c, picking c here gives primary c
  // and fallbacks [b].
  if (isPrimarySlot(settings, slot))
    return { primary: picked, backups: settings.backups.filter(isOther) };
  const models = roleModels(settings);
  // A model that is already in the list moves to the end instead of appearing twice.
  if (slot === 'fallback') return modelRoleListPatch(settings, [...models.filter(isOther), picked]);
  return modelRoleListPatch(
    settings,
    models.flatMap((model, place) => {
      // The slot is checked before duplicates, so picking the model that is already there keeps
      // its place. With a, b, c, picking c for slot 1 gives a, c: b is replaced and the old c
      // dropped.
      if (place === slot) return picked;
      return isOther(model) ? model : [];
    }),
  );
}
