/*
 * Holds the state of one connection screen in an observable store and runs its actions: loading,
 * editing, probing a server, connecting, signing in and disconnecting. Requests go out through the
 * injected `call`, and their results are patched into the same store that `edit` changes, so input
 * typed during a request has to be considered when it ends. Connecting and signing in share `save`
 * and `storeConnection`, then hand over to `options.goOn` or reload. A successful `load` has to
 * come before `connect`, since no model is selected while the catalog is empty.
 */
import { t } from '@wemblix/i18n';
import {
  DEFAULT_MODEL_CONTEXT_WINDOW,
  DEFAULT_MODEL_MAX_TOKENS,
  type ModelCredential,
  type ModelOAuthBegin,
  modelHeadersInput,
} from '@wemblix/schema/models';
import type { SettingsScope } from '@wemblix/schema/shared';
import { createOnce, errorText, settleDeletion } from '../server';
import { createObservableStore, isSameValue } from '../state';
import { modelEdit } from './compatibleEdits';
import {
  connectionFormFields,
  connectionFormModelId,
  isRequestedConnection,
  type ModelConnectionForm,
  modelConnectRequest,
} from './connectionForm';
import { foundModelsText, invalidFieldText, requireAcceptable } from './connectionTexts';
import {
  type ConnectionFeedback,
  connectionTitle,
  currentConnection,
  type ModelConnectionState,
  selectedModel,
} from './connectionView';
import type { ModelCall } from './modelCalls';
import { createModelProbe, initialModelProbeState } from './serverProbe';
import { createSignInController } from './signInController';
import { clampCatalogThinkingLevel } from './thinkingLevels';

/** Long, since the server sends a request to the provider. */
export const MODEL_CONNECT_TIMEOUT_MS = 60_000;

/**
 * Serves as both `form` and `savedForm` until the first load, so a new screen counts as having no
 * unsaved input and gets filled.
 */
const EMPTY_FORM: ModelConnectionForm = {
  apiKey: '',
  modelId: '',
  baseUrl: '',
  accountId: '',
  gatewayId: '',
  enabledModelIds: [],
  apiProtocol: 'chat-completions',
  headerRows: null,
  reasoning: false,
  thinkingLevel: null,
  maxTokens: String(DEFAULT_MODEL_MAX_TOKENS),
  contextWindow: String(DEFAULT_MODEL_CONTEXT_WINDOW),
  maxImagesPerPrompt: '',
  supportsImages: false,
};

type Field = keyof ModelConnectionForm;
/** Fields that affect which models a server lists. */
const PROBED_FIELDS: readonly Field[] = ['baseUrl', 'apiProtocol', 'apiKey', 'headerRows'];
/** Editing one of these fields clears the feedback about the form. */
const JUDGED_FIELDS: readonly Field[] = [...PROBED_FIELDS, 'accountId', 'gatewayId', 'maxTokens'];

interface ModelConnectionTask {
  provider: string;
  /** Initial address of a new connection. */
  baseUrl?: string;
  /** Id of the edited connection, or null for a new one. */
  credentialId: string | null;
  makeDefault: boolean;
  scope: SettingsScope;
}

interface ModelConnectionOptions extends ModelConnectionTask {
  call: ModelCall;
  /** Announces a text to screen readers that is not visible on the screen. */
  announce(text: string): void;
  openPage(ticket: ModelOAuthBegin): Promise<void>;
  /** Continues the flow that requested the connection. Resolves to false if there is none. */
  goOn(modelId: string, credentialId: string): Promise<boolean>;
}

/** State and actions of the connection screen. It is the only place that contains typed keys. */
export function createModelConnection(options: ModelConnectionOptions) {
  const { provider, makeDefault, scope, call, announce } = options;
  const store = createObservableStore<ModelConnectionState>({
    provider,
    me: null,
    catalog: [],
    credentials: [],
    credentialId: options.credentialId,
    form: EMPTY_FORM,
    savedForm: EMPTY_FORM,
    probe: initialModelProbeState,
    task: 'connection',
    feedback: { kind: 'connection' },
  });
  const state = store.getSnapshot;
  const patch = (change: Partial<ModelConnectionState>) =>
    store.update((current) => ({ ...current, ...change }));
  const probe = createModelProbe((found) => patch({ probe: found }));
  // Number of the newest load. Each load remembers its own number and drops its result or error if
  // a later one has started, so a slow old response can't overwrite newer data.
  let loads = 0;
  /** Error of the last load. */
  let loadFailure: ConnectionFeedback | undefined;

  const showFeedback = (feedback: ConnectionFeedback) => patch({ feedback });
  const clearFeedback = (kind: ConnectionFeedback['kind'] = 'connection') =>
    patch({ feedback: { kind } });
  const isUnsaved = () => !isSameValue(state().form, state().savedForm);

  /** Stores a saved connection as the one that is edited. */
  const storeConnection = (connection: ModelCredential) => {
    // Removing the id first replaces an edited connection instead of listing it twice. Setting
    // `credentialId` also makes the next `save` an update rather than a creation.
    const others = state().credentials.filter(({ id }) => id !== connection.id);
    patch({ credentialId: connection.id, credentials: [...others, connection] });
  };

  /** Loads the data, and fills the form unless it has unsaved input. */
  async function load(keptModelId = ''): Promise<void> {
    loads += 1;
    const number = loads;
    try {
      const [me, catalog, credentials] = await Promise.all([
        call('me'),
        call('models/list'),
        call('models/credentials'),
      ]);
      if (number !== loads) return;
      // Reads the id from the state, not from `options`, because saving or disconnecting may have
      // changed it since the screen was created.
      const credential = credentials.find(({ id }) => id === state().credentialId);
      const modelId = connectionFormModelId({
        catalog,
        provider,
        credential,
        defaults: me,
        current: keptModelId,
      });
      const fields = connectionFormFields({
        catalog,
        provider,
        modelId,
        credential,
        presetBaseUrl: options.baseUrl,
      });
      // The key and the header values are not filled in from the saved connection. An empty key
      // and null rows stand for "not edited".
      const savedForm = { ...fields, modelId, apiKey: '', headerRows: null };
      // Compares by identity, so only the error of an earlier load disappears. Feedback of another
      // action is a different object and stays.
      if (state().feedback === loadFailure) clearFeedback();
      // Has to be decided before the patch, while `savedForm` is still the previous one. Typed
      // input survives a reload, but `savedForm` moves on to the loaded values.
      const form = isUnsaved() ? state().form : savedForm;
      patch({ me, catalog, credentials, savedForm, form });
      // The filled form may point to another server, so earlier probe results are dropped. They
      // are kept together with unsaved input.
      if (form === savedForm) probe.reset();
    } catch (error) {
      if (number !== loads) return;
      loadFailure = {
        kind: 'connection',
        error: errorText(error, t('Could not load model settings')),
      };
      showFeedback(loadFailure);
    }
  }

  /** `isAsked` identifies a new connection after a lost response. */
  const save = (
    send: () => Promise<ModelCredential>,
    isAsked: (listed: ModelCredential) => boolean,
  ): Promise<ModelCredential> =>
    state().credentialId
      ? send()
      : createOnce({ list: () => call('models/credentials'), isAsked, create: send });

  // Evaluated on each call, once to describe the sign-in and again to recognize its connection in
  // the list, so it reflects the state at that moment.
  const signInRequest = () => {
    const selected = selectedModel(state());
    const { form, credentialId } = state();
    return {
      provider,
      modelId: selected?.id,
      thinkingLevel: clampCatalogThinkingLevel(form.thinkingLevel, selected?.thinkingLevels),
      makeDefault,
      scope,
      label: currentConnection(state())?.label ?? selected?.providerName ?? provider,
      credentialId,
      codePage: true,
    };
  };
  const signIn = createSignInController({
    call,
    openPage: options.openPage,
    describe: signInRequest,
    // The `true` makes the comparison accept only OAuth connections and skip the check for a
    // stored key.
    save: (finish) =>
      save(finish, (listed) => isRequestedConnection(listed, signInRequest(), true)),
    async onSaved(connection, signal) {
      // Comes before `goOn` and `load`, so that both find the new id in the state.
      storeConnection(connection);
      const modelId = selectedModel(state())?.id ?? state().form.modelId;
      if (await options.goOn(modelId, connection.id)) return;
      await load(state().form.modelId);
      if (!signal.aborted) showFeedback({ kind: 'connection', notice: t('Saved.') });
    },
    onFeedbackStale: () => clearFeedback(),
    onFailure: (error, during) =>
      showFeedback({
        kind: 'connection',
        error: errorText(
          error,
          during === 'start' ? t('Could not start sign-in') : t('Could not finish sign-in'),
        ),
      }),
  });

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,
    signIn,
    load: () => load(),
    // Drops the error or notice but keeps the kind, so the feedback still belongs to the same part
    // of the form.
    clearError: () => clearFeedback(state().feedback.kind),

    edit(change: Partial<ModelConnectionForm>): void {
      const fields = Object.keys(change) as Field[];
      patch({ form: { ...state().form, ...change } });
      // Changing `baseUrl` resets the probe and clears the feedback, `maxTokens` only clears the
      // feedback, and `modelId` does neither.
      if (fields.some((field) => PROBED_FIELDS.includes(field))) probe.reset();
      if (fields.some((field) => JUDGED_FIELDS.includes(field))) clearFeedback();
    },

    async findModels(): Promise<void> {
      const { form, credentialId } = state();
      clearFeedback();
      await probe.probe({
        ...form,
        request: async (server) =>
          call(
            'models/probeOpenAiCompatible',
            {
              ...server,
              apiProtocol: form.apiProtocol,
              headers: modelHeadersInput(form.headerRows && [...form.headerRows]),
              ...(credentialId && { credentialId }),
            },
            { timeoutMs: MODEL_CONNECT_TIMEOUT_MS },
          ),
        onSuccess(models) {
          // Reads the form again, since other fields may have been edited while the server was
          // answering.
          const current = state().form;
          // A typed name wins over the found ones. With an empty name and the found models `a` and
          // `b`, `a` is selected; with none found, the name stays empty.
          const modelId = current.modelId.trim() || (models[0] ?? '');
          if (modelId !== current.modelId)
            patch({
              form: { ...current, ...modelEdit(current, currentConnection(state()), modelId) },
            });
          patch({ feedback: { kind: 'probe' } });
          announce(foundModelsText(models.length));
        },
        onError: (error) =>
          showFeedback({
            kind: 'probe',
            error: errorText(error, t('Could not reach this model server')),
          }),
      });
    },

    /** `settingsOnly` excludes the typed key. Resolves to true if no changes are left unsaved. */
    async connect({ settingsOnly = false } = {}): Promise<boolean> {
      const kind = settingsOnly ? 'limits' : 'connection';
      patch({ task: kind, feedback: { kind } });
      try {
        const { form, credentialId } = state();
        const selected = selectedModel(state());
        // Happens before the first successful load, or if the catalog has no model of this
        // provider.
        if (!selected) return false;
        const request = modelConnectRequest({
          form,
          selected,
          credential: currentConnection(state()),
          credentialId,
          settingsOnly,
          makeDefault: { makeDefault, scope },
        });
        // An incomplete form ends silently, whereas an invalid field throws, so that the `catch`
        // below shows its text like a server error.
        if (request.status === 'incomplete') return false;
        if (request.status === 'invalid') throw new Error(invalidFieldText(request.field));
        const { input, activeModelId, savingLimitOnly } = request;
        requireAcceptable(input);
        const connection = await save(
          () => call('models/connect', input, { timeoutMs: MODEL_CONNECT_TIMEOUT_MS }),
          (listed) => isRequestedConnection(listed, input),
        );
        storeConnection(connection);
        // With `settingsOnly` the typed key was not sent, so it stays in the form. It then counts
        // as unsaved, and the method resolves to false although the settings were saved.
        const apiKey = settingsOnly ? form.apiKey : '';
        // `savedForm` is the form as it was sent, not the current one. Anything typed during the
        // request therefore still differs from it and survives the `load` below.
        patch({ form: { ...state().form, apiKey }, savedForm: { ...form, apiKey: '' } });
        // If `goOn` resolves to true, the requesting flow has taken over, so there is no reload or
        // notice. Saving only limits does not continue that flow.
        if (!savingLimitOnly && (await options.goOn(activeModelId, connection.id))) return true;
        // `load` reports its own errors instead of rejecting. The notice is set afterwards,
        // because it would otherwise be replaced by such an error.
        await load(form.modelId);
        showFeedback({ kind, notice: t('Saved.') });
        return !isUnsaved();
      } catch (error) {
        showFeedback({ kind, error: errorText(error, t('Could not connect this provider')) });
        return false;
      }
    },

    /** Resolves once the connection is removed. Rejects if that fails. */
    async disconnect(): Promise<void> {
      const { credentialId } = state();
      if (!credentialId) return;
      // Read before the removal, since `connectionTitle` can't find the connection once
      // `credentialId` is null.
      const name = connectionTitle(state());
      signIn.cancel();
      patch({ task: 'disconnection', feedback: { kind: 'connection' } });
      try {
        await settleDeletion(() => call('models/disconnect', { provider, credentialId }));
      } catch (error) {
        const text = errorText(error, t('Could not disconnect this provider'));
        showFeedback({ kind: 'connection', error: text });
        // The feedback is already shown, but the caller must also learn that the connection still
        // has to be treated as present.
        throw error;
      }
      // The form keeps its values, and saving it again creates a new connection.
      patch({ credentialId: null });
      announce(t('Disconnected {provider}.', { provider: name }));
    },

    /** Cancels pending requests when the screen loses focus. */
    rest({ keepsLogin = false } = {}): void {
      // Only a running probe is reset, so models that were already found stay listed.
      if (state().probe.probing) probe.reset();
      signIn.cancel({ keepsLogin });
    },
  };
}
export type ModelConnectionController = ReturnType<typeof createModelConnection>;
