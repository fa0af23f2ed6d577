import { t } from '@wemblix/i18n';
import {
  DEFAULT_MODEL_CONTEXT_WINDOW,
  DEFAULT_MODEL_MAX_TOKENS,
  type ModelCredential,
  modelHeadersInput,
} from '@wemblix/schema/models';
import type { SettingsScope } from '@wemblix/schema/shared';
import { errorText, settleDeletion } from '../server';
import { type CreationAttempts, createOnce, takeCreated } from '../spaces';
import { createObservableStore } from '../state';
import { modelEdit } from './compatibleEdits';
import {
  connectionFormFields,
  connectionFormModelId,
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
import { isSameProvider } from './modelIds';
import { createModelProbe, initialModelProbeState } from './serverProbe';
import { createSignInController } from './signInController';
import { clampCatalogThinkingLevel } from './thinkingLevels';

/** The server asks the provider, which may take its time. */
export const MODEL_CONNECT_TIMEOUT_MS = 60_000;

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
/** With another of these, the server may list other models. */
const PROBED_FIELDS: readonly Field[] = ['baseUrl', 'apiProtocol', 'apiKey', 'headerRows'];
/** Once one of these is edited, what was said about the form is out of date. */
const JUDGED_FIELDS: readonly Field[] = [...PROBED_FIELDS, 'accountId', 'gatewayId', 'maxTokens'];

interface ModelConnectionTask {
  provider: string;
  /** The address that a new connection begins with. */
  baseUrl?: string;
  /** The connection to change; null for a new one. */
  credentialId: string | null;
  makeDefault: boolean;
  scope: SettingsScope;
}

interface ModelConnectionOptions extends ModelConnectionTask {
  call: ModelCall;
  /** For what only screen readers are told: the line below the form is read out by itself. */
  announce(text: string): void;
  openAddress(address: string): Promise<void>;
  /** Goes on to what the connection was made for; false when nobody waits for it. */
  goOn(modelId: string, credentialId: string): Promise<boolean>;
  leave(): void;
}

/** All that the screen of one connection does. Typed keys are held here, and nowhere else. */
export function createModelConnection(options: ModelConnectionOptions) {
  const { provider, makeDefault, scope, call, announce } = options;
  const store = createObservableStore<ModelConnectionState>({
    provider,
    loading: true,
    me: null,
    catalog: [],
    credentials: [],
    credentialId: options.credentialId,
    form: EMPTY_FORM,
    savedForm: EMPTY_FORM,
    probe: initialModelProbeState,
    action: null,
    feedback: { kind: 'connection' },
  });
  const state = store.getSnapshot;
  const patch = (change: Partial<ModelConnectionState>) =>
    store.update((current) => ({ ...current, ...change }));
  const probe = createModelProbe((found) => patch({ probe: found }));
  /** New connections whose answers were lost. */
  const attempts: CreationAttempts = {};
  const ownOf = (connections: readonly ModelCredential[]) =>
    connections.filter((other) => isSameProvider(other.provider, provider));
  const listOwn = async () => ownOf(await call('models/credentials'));
  let loads = 0;
  /** Why the last load failed. */
  let loadFailure: ConnectionFeedback | undefined;

  const tell = (feedback: ConnectionFeedback) => patch({ feedback });
  const clearFeedback = (kind: ConnectionFeedback['kind'] = 'connection') =>
    patch({ feedback: { kind } });

  /** What the server has just saved is the connection of this screen. */
  const keep = (connection: ModelCredential) => {
    const others = state().credentials.filter(({ id }) => id !== connection.id);
    patch({ credentialId: connection.id, credentials: [...others, connection] });
  };

  /** Nothing is lost any more when the user leaves, but for a key that was typed and not sent. */
  const settle = ({ isKeySent = true } = {}) => {
    const form = isKeySent ? { ...state().form, apiKey: '' } : state().form;
    patch({ form, savedForm: { ...form, apiKey: '' } });
  };

  async function load(keptModelId = ''): Promise<void> {
    loads += 1;
    const number = loads;
    // The user had left: nobody waits for its answer any more.
    if (state().probe.probing) probe.reset();
    try {
      const [me, catalog, credentials] = await Promise.all([
        call('me'),
        call('models/list'),
        call('models/credentials'),
      ]);
      if (number !== loads) return;
      const credentialId =
        state().credentialId ?? takeCreated(attempts, ownOf(credentials))?.id ?? null;
      const credential = credentials.find(({ id }) => id === credentialId);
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
      const { apiKey } = state().form;
      const form = { ...fields, modelId, apiKey, headerRows: null };
      patch({ me, catalog, credentials, credentialId, form, loading: false });
      if (state().feedback === loadFailure) clearFeedback();
      settle({ isKeySent: false });
      probe.reset();
    } catch (error) {
      if (number !== loads) return;
      patch({ loading: false });
      loadFailure = {
        kind: 'connection',
        error: errorText(error, t('Could not load model settings')),
      };
      tell(loadFailure);
    }
  }

  /** An unanswered call may have made the connection that this one would make again. */
  async function adoptArrived() {
    if (state().credentialId || !attempts.unsettled) return;
    const arrived = takeCreated(attempts, await listOwn());
    if (arrived) keep(arrived);
  }

  const save = (send: () => Promise<ModelCredential>): Promise<ModelCredential> =>
    state().credentialId
      ? send()
      : createOnce(attempts, { known: ownOf(state().credentials), list: listOwn, create: send });

  const signIn = createSignInController({
    call,
    openAddress: options.openAddress,
    async describe() {
      await adoptArrived();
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
    },
    save,
    async onSaved(connection, signal) {
      keep(connection);
      // The screen may leave now.
      patch({ savedForm: state().form });
      const modelId = selectedModel(state())?.id ?? state().form.modelId;
      if (await options.goOn(modelId, connection.id)) return;
      await load(state().form.modelId);
      if (!signal.aborted) tell({ kind: 'connection', notice: t('Saved.') });
    },
    onFeedbackStale: () => clearFeedback(),
    onFailure: (error, during) =>
      tell({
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
    clearError: () => clearFeedback(state().feedback.kind),

    edit(change: Partial<ModelConnectionForm>): void {
      const fields = Object.keys(change) as Field[];
      patch({ form: { ...state().form, ...change } });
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
          const current = state().form;
          const modelId = current.modelId.trim() || (models[0] ?? '');
          if (modelId !== current.modelId)
            patch({
              form: { ...current, ...modelEdit(current, currentConnection(state()), modelId) },
            });
          patch({ feedback: { kind: 'probe' } });
          announce(foundModelsText(models.length));
        },
        onError: (error) =>
          tell({
            kind: 'probe',
            error: errorText(error, t('Could not reach this model server')),
          }),
      });
    },

    /**
     * `settingsOnly` leaves out the typed key. True once it is saved, unless the user was taken on from
     * here.
     */
    async connect({ settingsOnly = false } = {}): Promise<boolean> {
      const kind = settingsOnly ? 'limits' : 'connection';
      const { action, form } = state();
      const selected = selectedModel(state());
      if (action || !selected) return false;
      try {
        const request = modelConnectRequest({
          form,
          selected,
          credential: currentConnection(state()),
          credentialId: state().credentialId,
          settingsOnly,
          makeDefault: { makeDefault, scope },
        });
        if (request.status === 'incomplete') return false;
        clearFeedback(kind);
        if (request.status === 'invalid') {
          tell({ kind, error: invalidFieldText(request.field) });
          return false;
        }
        requireAcceptable(request.input);
        patch({ action: 'connect' });
        await adoptArrived();
        const input = { ...request.input, credentialId: state().credentialId };
        const connection = await save(() =>
          call('models/connect', input, { timeoutMs: MODEL_CONNECT_TIMEOUT_MS }),
        );
        keep(connection);
        settle({ isKeySent: !settingsOnly });
        const isDone = !request.savingLimitOnly;
        if (isDone && (await options.goOn(request.activeModelId, connection.id))) return false;
        await load(form.modelId);
        tell({ kind, notice: t('Saved.') });
        return true;
      } catch (error) {
        tell({ kind, error: errorText(error, t('Could not connect this provider')) });
        return false;
      } finally {
        patch({ action: null });
      }
    },

    async disconnect(): Promise<void> {
      const { action, credentialId } = state();
      const selected = selectedModel(state());
      if (action || !selected || !credentialId) return;
      const name = connectionTitle(state());
      signIn.cancel();
      clearFeedback();
      patch({ action: 'disconnect' });
      try {
        await settleDeletion(() =>
          call('models/disconnect', { provider: selected.provider, credentialId }),
        );
        patch({ credentialId: null, savedForm: state().form });
        announce(t('Disconnected {provider}.', { provider: name }));
        options.leave();
      } catch (error) {
        tell({
          kind: 'connection',
          error: errorText(error, t('Could not disconnect this provider')),
        });
      } finally {
        patch({ action: null });
      }
    },

    /** The user has gone elsewhere: nothing that waits for an answer goes on. */
    rest(): void {
      probe.invalidate();
      signIn.cancel();
    },
  };
}
export type ModelConnectionController = ReturnType<typeof createModelConnection>;
