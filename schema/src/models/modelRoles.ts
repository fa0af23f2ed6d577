import * as v from 'valibot';
import { ThinkingLevelSchema } from '../shared/baseTypes';
import { Id } from '../shared/fields';
import { isOneOf } from '../shared/lists';
import { compatibleConnectionName, OPENAI_COMPATIBLE_PROVIDER_ID } from './compatibleServer';
import {
  type ModelBackupChoice,
  ModelBackupChoiceSchema,
  type ModelCatalogEntry,
  type ModelCredential,
  modelChoiceListSchema,
} from './modelConnection';
import { canonicalPiProviderId } from './modelKeys';

/** A task with its own choice of model. */
export const ModelRoleSchema = v.picklist([
  'main',
  'worker',
  'specialist',
  'reviewer',
  'expert',
  'approval',
  'computer',
]);
export type ModelRole = v.InferInput<typeof ModelRoleSchema>;

export const ModelRoleChoiceSchema = v.object({
  ...ModelBackupChoiceSchema.entries,
  thinkingLevel: v.nullish(ThinkingLevelSchema),
  /** Absent to use the default connection of the provider. */
  credentialId: v.optional(Id),
});
export type ModelRoleChoice = v.InferInput<typeof ModelRoleChoiceSchema>;

export const ModelRoleSettingsSchema = v.object({
  /** Null to use the default model. */
  primary: v.nullable(ModelRoleChoiceSchema),
  backups: modelChoiceListSchema(ModelRoleChoiceSchema),
});
export type ModelRoleSettings = v.InferInput<typeof ModelRoleSettingsSchema>;

/** Absent fields remain unchanged. */
export const ModelRoleUpdateSchema = v.partial(ModelRoleSettingsSchema);
export type ModelRoleUpdate = v.InferInput<typeof ModelRoleUpdateSchema>;

export const ModelRoleViewSchema = v.object({
  ...ModelRoleSettingsSchema.entries,
  /** Default model of the deployment. */
  deploymentPrimary: v.nullish(ModelRoleChoiceSchema),
});
export type ModelRoleView = v.InferInput<typeof ModelRoleViewSchema>;

export const HelperLevelSchema = v.picklist(['routine', 'skilled', 'review', 'expert']);
export type HelperLevel = v.InferInput<typeof HelperLevelSchema>;

export const HELPER_LEVEL_ROLE = {
  routine: 'worker',
  skilled: 'specialist',
  review: 'reviewer',
  expert: 'expert',
} as const satisfies Record<HelperLevel, ModelRole>;

/** Maximum number of runs by level. Other levels are unlimited. */
export const HELPER_LEVEL_RUN_LIMITS: Readonly<Partial<Record<HelperLevel, number>>> = {
  review: 4,
  expert: 2,
};

export const helperLevelHasTools = (level: HelperLevel) =>
  level === 'routine' || level === 'skilled';

export const isHelperRole = isOneOf(Object.values(HELPER_LEVEL_ROLE));

export const modelSupportsRole = (
  model: Pick<ModelCatalogEntry, 'protocol' | 'images'>,
  role: ModelRole,
) =>
  role === 'approval' ||
  (model.protocol !== 'decisions' && (role !== 'computer' || model.images !== false));

export const backupChoiceKey = ({ provider, modelId }: ModelBackupChoice) =>
  JSON.stringify([canonicalPiProviderId(provider), modelId]);

export const modelRoleChoiceKey = ({ provider, modelId, credentialId }: ModelRoleChoice) =>
  JSON.stringify([canonicalPiProviderId(provider), modelId, credentialId ?? null]);

/** Moves an entry. Returns the same array if the new position is out of range. */
export function moveBackupChoice<C>(choices: C[], index: number, offset: number): C[] {
  const target = index + offset;
  if (!(index in choices && target in choices)) return choices;
  const moved = [...choices];
  [moved[index], moved[target]] = [choices[target]!, choices[index]!];
  return moved;
}

/** Do both lists contain the same models? Ignores connections and thinking levels. */
export const sameBackupChoices = (
  a: readonly ModelBackupChoice[],
  b: readonly ModelBackupChoice[],
) =>
  a.length === b.length &&
  a.every((choice, index) => backupChoiceKey(choice) === backupChoiceKey(b[index]!));

/** Name of a connection: its provider, followed by its label if that adds information. */
export function connectionDisplayName(
  connection: Pick<ModelCredential, 'provider' | 'label' | 'baseUrl'>,
  providerName: string,
  reservedLabels: readonly string[] = [],
): string {
  const name =
    connection.provider === OPENAI_COMPATIBLE_PROVIDER_ID
      ? compatibleConnectionName(connection.baseUrl, providerName)
      : providerName;
  const label = connection.label?.trim() ?? '';
  if (['', connection.provider, providerName, ...reservedLabels].includes(label)) return name;
  return label.toLowerCase().startsWith(providerName.toLowerCase()) ? label : `${name} (${label})`;
}

/** Returns "Model (Provider, Label)" for the connection "Provider (Label)". */
export function withConnectionName(modelLabel: string, connectionName: string): string {
  const [, name, label] = /^(.+) \((.+)\)$/.exec(connectionName) ?? [];
  return `${modelLabel} (${name ? `${name}, ${label}` : connectionName})`;
}

export interface ModelBackupOption {
  provider: string;
  modelId: string;
  label: string;
  providerName: string;
  credentialId?: string;
  connectionName: string;
}

function byProvider<T extends { provider: string }>(items: readonly T[]): Map<string, T[]> {
  const groups = new Map<string, T[]>();
  for (const item of items) {
    const provider = canonicalPiProviderId(item.provider);
    const group = groups.get(provider);
    if (group) group.push(item);
    else groups.set(provider, [item]);
  }
  return groups;
}

function backupOption(
  model: Pick<ModelCatalogEntry, 'provider' | 'id' | 'label' | 'providerName'>,
  connection?: ModelCredential,
): ModelBackupOption {
  const providerName = model.providerName ?? model.provider;
  return {
    provider: model.provider,
    modelId: model.id,
    label: model.label,
    providerName,
    ...(connection && { credentialId: connection.id }),
    connectionName: connection ? connectionDisplayName(connection, providerName) : providerName,
  };
}

/** Selectable models, listed once for each connection that offers them. */
export function connectedBackupOptions(
  catalog: readonly ModelCatalogEntry[],
  connections: readonly ModelCredential[],
  visionOnly = false,
): ModelBackupOption[] {
  const isCompatible = ({ provider }: { provider: string }) =>
    provider === OPENAI_COMPATIBLE_PROVIDER_ID;
  const connectionsOf = byProvider(connections);
  const listed = catalog.filter((model) => !isCompatible(model) && !model.placeholder);

  const offered = [...byProvider(listed)].flatMap(([provider, models]) => {
    const connected = connectionsOf.get(provider);
    if (connected)
      return connected.flatMap((connection) =>
        models
          .filter(({ credentialIds }) => credentialIds?.includes(connection.id) ?? true)
          .map((model) => backupOption(model, connection)),
      );
    return visionOnly
      ? []
      : models.filter(({ managed }) => managed).map((model) => backupOption(model));
  });

  // The catalog may lack models of custom servers.
  const compatible = connections.filter(isCompatible).flatMap((connection) => {
    const served = connection.enabledModelIds ?? [connection.modelId ?? ''];
    const ids = new Set(served.map((id) => id.trim()).filter(Boolean));
    return [...ids]
      .filter((id) => !visionOnly || connection.visionModelIds?.includes(id))
      .map((id) => {
        const known = catalog.find((model) => isCompatible(model) && model.id === id);
        return backupOption(
          known ?? { provider: OPENAI_COMPATIBLE_PROVIDER_ID, id, label: id },
          connection,
        );
      });
  });
  return [...offered, ...compatible];
}
