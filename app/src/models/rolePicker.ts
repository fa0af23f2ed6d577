/*
 * Builds the request that a model picker works from: the choices for one slot of a role, the
 * selected key and what happens on selection. Choices come from the controller's snapshot and the
 * given credentials, and a selection goes back through the save function of the context. If a
 * provider is connected on the way, credentials and settings are loaded again before the same
 * helper builds a second request.
 */
import {
  DEFAULT_MODEL_KEY,
  type ModelRoleController,
  pickedModelPatch,
  type RoleSlot,
  roleModels,
  rolePickerChoices,
} from '@wemblix/client/models';
import { t } from '@wemblix/i18n';
import {
  connectedBackupOptions,
  type ModelCredential,
  type ModelRole,
  type ModelRoleChoice,
  modelRoleChoiceKey,
} from '@wemblix/schema/models';

import { connectChoiceKey, connectChoices, type ModelProvider } from './modelProviderList';
import type { ModelRequests } from './modelRequests';
import type { ModelPickerRequest } from './pickerRequests';

interface RolePickerContext {
  role: ModelRole;
  title: string;
  controller: ModelRoleController;
  save: ModelRoleController['save'];
  credentials: readonly ModelCredential[];
  readCredentials: () => Promise<ModelCredential[]>;
  /** Providers that aren't connected yet. */
  providers: readonly ModelProvider[];
  requests: Pick<ModelRequests, 'connectRoute' | 'pickerRoute'>;
}

/**
 * Creates the request for the model of a slot. If the user connects a provider, another picker
 * follows with its models.
 */
export function rolePickerRequest(context: RolePickerContext, slot: RoleSlot): ModelPickerRequest {
  const { role, controller, providers, requests } = context;
  const { settings } = controller.snapshot();
  // Only a numeric slot refers to an existing model. For 'primary' and 'fallback', or an index
  // past the end, nothing is current.
  const current = settings && typeof slot === 'number' ? roleModels(settings)[slot] : undefined;
  return {
    ...modelsFor(context, slot, { credentials: context.credentials, current }),
    connectChoices: connectChoices(providers),
    continueTo({ key }) {
      const provider = providers.find((other) => connectChoiceKey(other) === key);
      if (!provider) return undefined;
      const makeDefault = role === 'main' && slot === 'primary';
      return requests.connectRoute(provider, {
        makeDefault,
        async onConnected(connected) {
          // Both must finish first: the credentials in the context predate the connection, and
          // modelsFor reads the catalog from the controller's snapshot.
          const [credentials] = await Promise.all([context.readCredentials(), controller.load()]);
          const request = modelsFor(context, slot, {
            credentials: credentials.filter(({ id }) => id === connected.credentialId),
            current: makeDefault ? connected : undefined,
            isNew: true,
          });
          // Without a model to offer, no second picker follows.
          return request.choices.length > 0 ? requests.pickerRoute(request) : undefined;
        },
      });
    },
  };
}

interface Offer {
  credentials: readonly ModelCredential[];
  current: ModelRoleChoice | undefined;
  /** Offers only the models of these connections. */
  isNew?: boolean;
}

function modelsFor(
  { role, title, controller, save }: RolePickerContext,
  slot: RoleSlot,
  { credentials, current, isNew = false }: Offer,
): ModelPickerRequest {
  const { settings, catalog } = controller.snapshot();
  // For a new connection, options that aren't tied to a credential are dropped, so that only its
  // own models remain.
  const options = connectedBackupOptions(catalog, credentials, role === 'computer').filter(
    ({ credentialId }) => credentialId || !isNew,
  );
  // Without loaded settings, the picker gets an empty list.
  const offered = settings
    ? rolePickerChoices({ role, settings, slot, catalog, options, current, offersDefault: !isNew })
    : { selectedKey: '', choices: [] };
  return {
    title: slot === 'fallback' ? t('Add fallback') : title,
    ...offered,
    onSelect({ key }) {
      // The picked value below has no thinking level, so saving the same model again would lose
      // the level.
      if (key === offered.selectedKey) return;
      if (key === DEFAULT_MODEL_KEY) {
        // Only the primary is cleared; the fallbacks are carried over from the settings the
        // controller passes in.
        void save(({ backups }) => ({ primary: null, backups }));
        return;
      }
      const option = options.find((other) => modelRoleChoiceKey(other) === key);
      if (!option) return;
      const { provider, modelId, credentialId } = option;
      // Leaves the key out entirely if the option has no credential, rather than setting it to
      // undefined.
      const picked = { provider, modelId, ...(credentialId && { credentialId }) };
      // The function form applies the pick to the settings the controller hands over, which may be
      // newer than those read when the picker was opened.
      void save((shown) => pickedModelPatch(shown, slot, picked));
    },
  };
}
