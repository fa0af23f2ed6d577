/*
 * Filters model choices by a query and sorts them into titled groups for display. The texts of a
 * choice feed the search, and the choices that remain are grouped by connection name, with the
 * maker put in front when the model's label has one. The given choices aren't changed: groups hold
 * copies with a title added.
 */
import { type ModelCatalogEntry, withConnectionName } from '@wemblix/schema/models';
import { listSearch } from '../text';
import type { ModelChoice } from './catalog';

export interface ModelChoiceGroup<Choice extends ModelChoice = ModelChoice> {
  /**
   * The prefix 'provider:' of the other groups keeps a connection named 'ungrouped' from colliding
   * with the fixed key.
   */
  key: string;
  heading?: string;
  data: (Choice & { title: string })[];
}

/** Searchable texts of a choice. */
export const modelChoiceSearchText = (choice: ModelChoice): (string | undefined)[] => [
  choice.label,
  choice.modelId,
  choice.provider,
  choice.providerLabel,
];

/** Searchable texts of a catalog entry. */
export const modelCatalogSearchText = (model: ModelCatalogEntry): string[] => [
  model.label,
  model.id,
  model.providerName ?? model.provider,
];

export const filterModelChoices = <Choice extends ModelChoice>(
  choices: readonly Choice[],
  query: string,
): readonly Choice[] => listSearch(choices, query, { text: modelChoiceSearchText }).visible;

/** Splits "Maker: Model", the format of services with models of several makers. */
const splitLabel = (label = '') => /^([^:]+): (.+)$/s.exec(label)?.slice(1) ?? [];

/** Choices that match the query, grouped by connection. Those without a connection come first. */
export function groupModelChoices<Choice extends ModelChoice>(
  choices: readonly Choice[],
  query = '',
): ModelChoiceGroup<Choice>[] {
  const ungrouped: ModelChoiceGroup<Choice> = { key: 'ungrouped', data: [] };
  // Groups are found by heading, so connections of the same name share one, and they keep the
  // order of their first match.
  const groups = new Map<string, ModelChoiceGroup<Choice>>();
  for (const choice of filterModelChoices(choices, query)) {
    const { providerLabel, modelLabel, label } = choice;
    const [maker, model] = splitLabel(modelLabel);
    // For 'Flash: 2.5' the title is '2.5', unless the choice brings its own.
    const titled = { ...choice, title: choice.title ?? model ?? modelLabel ?? label };
    if (!providerLabel) {
      ungrouped.data.push(titled);
      continue;
    }
    const heading = maker ? withConnectionName(maker, providerLabel) : providerLabel;
    const group = groups.get(heading) ?? { key: `provider:${heading}`, heading, data: [] };
    group.data.push(titled);
    groups.set(heading, group);
  }
  return [...(ungrouped.data.length > 0 ? [ungrouped] : []), ...groups.values()];
}
