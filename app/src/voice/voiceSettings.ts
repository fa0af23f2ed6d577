import { CancelledError } from '@tanstack/react-query';
import { errorText, settleDeletion } from '@wemblix/client/server';
import type { SettingsTarget } from '@wemblix/client/spaces';
import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { VoiceCredential } from '@wemblix/schema/voice';

import { fetchFresh, queryClient, rpcQuery, writeSaved } from '../server/queryCache';
import { selectedSpaceId } from '../session/spaceSelection';
import { settingsRpc } from '../settings/settingsRpc';
import { isCallAudioBusy, subscribeCallAudio } from './callAudioHold';
import { voiceSampleText } from './deviceVoices';
import { createSoundSwitches } from './soundSwitches';
import { createSpeechOwner, speakText, stopSpeaking } from './speechEngine';
import { loadDeviceVoiceEnabled, saveDeviceVoiceEnabled } from './speechRoute';
import {
  canConnect,
  chosenEntry,
  connectionOf,
  EMPTY_FORM,
  isSelfHosted,
  providerInForce,
  type SavedField,
  savedForm,
  takesTypedModel,
  type VoiceForm,
  type VoiceSettingsState,
} from './voiceSettingsState';

interface LoadOptions {
  preferred?: string;
  /** Joins a read that is under way, and leaves what was typed. */
  reuse?: boolean;
}

/** What the voice settings show, and what can be done there, for the account or for one space. */
export function createVoiceSettings(target: SettingsTarget) {
  const { scope } = target;
  const isAccount = scope === 'account';
  // The screen stays with the space in which it was opened.
  const spaceId = isAccount ? (selectedSpaceId() ?? undefined) : target.spaceId;
  const call = settingsRpc(target);
  const queries = () => ({
    catalog: rpcQuery('voice/catalog', undefined, spaceId),
    connections: rpcQuery('voice/credentials', { scope }, spaceId),
    status: rpcQuery('voice/status', { scope }, spaceId),
  });
  const voicesOf = (provider: string) => rpcQuery('voice/voices', { provider, scope }, spaceId);

  const store = createObservableStore<VoiceSettingsState>(cachedState());
  const update = (changes: Partial<VoiceSettingsState>) =>
    store.update((state) => ({ ...state, ...changes }));
  const edit = (fields: Partial<VoiceForm>) =>
    store.update((state) => ({ ...state, form: { ...state.form, ...fields } }));

  const sounds = createSoundSwitches(store);
  /** What the user has typed since the last full load. */
  const edited = new Set<SavedField>();
  /** Raised by whatever makes the answers to earlier loads worthless. */
  let loads = 0;
  /** Raised by each choice: what was read before it no longer counts. */
  let deviceChoices = 0;
  let savingModel: string | undefined;

  /** What was shown the last time stands at once. */
  function cachedState(): VoiceSettingsState {
    const cached = <Data>({
      queryKey,
    }: {
      queryKey: readonly unknown[];
      queryFn(call: { signal: AbortSignal }): Promise<Data>;
    }) => queryClient.getQueryData<Data>(queryKey);
    const { catalog, connections, status } = queries();
    const known = {
      catalog: cached(catalog),
      connections: cached(connections),
      status: cached(status),
    };
    const empty = { catalog: [], connections: [], voices: [], voiceId: '', form: EMPTY_FORM };
    const byDevice = isAccount ? undefined : false;
    if (!known.catalog || !known.connections || !known.status)
      return { ...empty, loading: true, byDevice };
    const provider = providerInForce(known.catalog, known.status.provider);
    const connection = connectionOf({ connections: known.connections }, provider);
    return {
      catalog: known.catalog,
      connections: known.connections,
      status: known.status,
      provider,
      voices: (connection && cached(voicesOf(connection.provider))) || [],
      voiceId: connection?.voiceId ?? '',
      form: { apiKey: '', ...savedForm(connection) },
      loading: false,
      byDevice,
    };
  }

  async function load({ preferred, reuse = false }: LoadOptions = {}): Promise<void> {
    loads += 1;
    const number = loads;
    if (!reuse) edited.clear();
    const asked = queries();
    const [catalog, connections, status] = await Promise.all([
      fetchFresh(queryClient, asked.catalog, { reuse }),
      fetchFresh(queryClient, asked.connections, { reuse }),
      fetchFresh(queryClient, asked.status, { reuse }),
    ]);
    if (number !== loads) return;
    const provider = providerInForce(catalog, preferred, status.provider);
    const connection = connectionOf({ connections }, provider);
    const { form } = store.getSnapshot();
    const typed = Object.fromEntries([...edited].map((field) => [field, form[field]]));
    update({
      catalog,
      connections,
      status,
      provider,
      loadError: undefined,
      voiceId: connection?.voiceId ?? '',
      form: { ...form, ...savedForm(connection), ...typed },
    });
    if (!connection) return update({ voices: [] });
    const voices = await fetchFresh(queryClient, voicesOf(connection.provider), { reuse });
    if (number === loads) update({ voices });
  }

  async function showProviders() {
    try {
      await load({ reuse: true });
    } catch (failure) {
      if (!(failure instanceof CancelledError))
        update({ loadError: errorText(failure, t('Could not load voice settings')) });
    }
    update({ loading: false });
  }

  async function showDeviceChoice() {
    deviceChoices += 1;
    const before = deviceChoices;
    try {
      const byDevice = await loadDeviceVoiceEnabled();
      if (before === deviceChoices) update({ byDevice });
    } catch (failure) {
      if (before !== deviceChoices) return;
      const actionError = errorText(failure, t('Could not load voice settings'));
      update({ byDevice: store.getSnapshot().byDevice ?? false, actionError });
    }
  }

  /** Runs one thing at a time, and tells why it failed. True once it has worked. */
  async function act(
    action: NonNullable<VoiceSettingsState['action']>,
    fallback: string,
    work: () => Promise<void>,
  ): Promise<boolean> {
    const { action: running, status, loadError } = store.getSnapshot();
    if (running) return false;
    const keepsError = action === 'voice';
    update({
      action,
      ...(!keepsError && { actionError: undefined, loadError: status ? undefined : loadError }),
    });
    try {
      await work();
      return true;
    } catch (failure) {
      update({ actionError: errorText(failure, fallback) });
      return false;
    } finally {
      update({ action: undefined });
    }
  }

  async function saveDeviceChoice(byDevice: boolean): Promise<void> {
    const before = store.getSnapshot().byDevice;
    deviceChoices += 1;
    update({ byDevice });
    try {
      await saveDeviceVoiceEnabled(byDevice);
    } catch (failure) {
      update({ byDevice: before });
      throw new Error(errorText(failure, t('Could not save that preference')));
    } finally {
      deviceChoices += 1;
    }
  }

  async function switchProvider(provider: string) {
    const { provider: before, byDevice, status, connections } = store.getSnapshot();
    loads += 1;
    if (isAccount) await saveDeviceChoice(false);
    update({ provider });
    const connection = connectionOf({ connections }, provider);
    if (connection?.voiceId && status?.provider !== provider)
      try {
        const { voiceId } = connection;
        const changed = await call('voice/setVoice', { voiceId, provider, scope });
        update({ status: changed });
        await writeSaved(queryClient, queries().status.queryKey, () => changed);
      } catch (failure) {
        update({ provider: before });
        if (byDevice) await saveDeviceChoice(true);
        throw new Error(errorText(failure, t('Could not save that voice')));
      }
    edit({ apiKey: '', speechModel: connection?.speechModel ?? '' });
    update({ voiceId: connection?.voiceId ?? '', voices: [] });
    await load({ preferred: provider });
  }

  const isFree = () => {
    const { action, byDevice } = store.getSnapshot();
    return !isCallAudioBusy() && !action && byDevice !== undefined;
  };

  return {
    getSnapshot: store.getSnapshot,
    subscribe: store.subscribe,
    clearError: () => update({ actionError: undefined }),

    /** Each time that the screen comes to the front. */
    async show(): Promise<void> {
      await Promise.all([
        showProviders(),
        isAccount && showDeviceChoice(),
        isAccount && sounds.show(),
      ]);
    },
    async retry(): Promise<void> {
      update({ loadError: undefined, actionError: undefined, loading: true });
      await showProviders();
    },
    type(field: keyof VoiceForm, text: string): void {
      if (field !== 'apiKey') edited.add(field);
      edit({ [field]: text });
    },

    async toggleDevice(): Promise<void> {
      if (!isFree()) return;
      const { byDevice } = store.getSnapshot();
      await act('device', t('Could not save that preference'), () => saveDeviceChoice(!byDevice));
    },
    async chooseProvider(provider: string): Promise<void> {
      if (!isFree()) return;
      await act('provider', t('Could not load voice settings'), () => switchProvider(provider));
    },
    async connect(): Promise<boolean> {
      const state = store.getSnapshot();
      const { provider = '', voiceId, form } = state;
      if (!canConnect(state)) return false;
      const typed = (text: string) => text.trim() || undefined;
      return act('connect', t('Could not connect'), async () => {
        await call('voice/connect', {
          provider,
          scope,
          apiKey: form.apiKey.trim(),
          voiceId: voiceId || undefined,
          ...(takesTypedModel(provider) && { speechModel: form.speechModel.trim() }),
          ...(isSelfHosted(provider) && {
            baseUrl: form.baseUrl.trim(),
            ttsModel: typed(form.ttsModel),
            sttModel: typed(form.sttModel),
          }),
        });
        edit({ apiKey: '' });
        await load({ preferred: provider });
      });
    },
    async disconnect(provider: string): Promise<void> {
      await act('disconnect', t('Could not disconnect'), async () => {
        await settleDeletion(() => call('voice/disconnect', { provider }));
        edit({ apiKey: '' });
        await load({ preferred: provider });
      });
    },
    async saveSpeechModel(text: string): Promise<void> {
      const state = store.getSnapshot();
      const { provider = '' } = state;
      const connection = connectionOf(state, provider);
      const takesModel = chosenEntry(state)?.speechModels || takesTypedModel(provider);
      const speechModel = text.trim();
      const isSaved = speechModel === (connection?.speechModel ?? '');
      if (!connection || !takesModel || isSaved || speechModel === savingModel) return;
      await act('speechModel', t('Could not save that speech model'), async () => {
        savingModel = speechModel;
        try {
          const saved = await call('voice/setSpeechModel', { provider, scope, speechModel });
          loads += 1;
          edited.delete('speechModel');
          edit({ speechModel: saved.speechModel });
          const withSaved = (all: readonly VoiceCredential[] = []) =>
            all.map((other) => (other.id === saved.id ? { ...other, ...saved } : other));
          update({ connections: withSaved(store.getSnapshot().connections) });
          await writeSaved<VoiceCredential[]>(
            queryClient,
            queries().connections.queryKey,
            withSaved,
          );
        } finally {
          savingModel = undefined;
        }
        load({ preferred: provider, reuse: true }).catch(() => {});
      });
    },
    async chooseVoice(voiceId: string): Promise<void> {
      const { provider } = store.getSnapshot();
      if (isCallAudioBusy()) return;
      await act('voice', t('Could not save that voice'), async () => {
        loads += 1;
        update({ voiceId });
        await call('voice/setVoice', { voiceId, provider, scope });
        await load({ preferred: provider });
      });
    },
    /** Speaks as replies are read aloud; a call that begins cuts it off. */
    async hearSample(): Promise<void> {
      if (isCallAudioBusy()) return;
      await act('sample', t('Could not play a sample'), async () => {
        const owner = createSpeechOwner();
        const unfollow = subscribeCallAudio(() => isCallAudioBusy() && stopSpeaking(owner));
        let wasStopped = false;
        const onStop = () => {
          wasStopped = true;
        };
        try {
          const isHeard = await speakText(voiceSampleText(), { scope, owner, onStop });
          if (!isHeard && !wasStopped) throw new Error(t('Connect a voice provider first.'));
        } finally {
          unfollow();
        }
      });
    },

    switchCallSounds: sounds.switchCallSounds,
    switchWaitSound: sounds.switchWaitSound,
  };
}
export type VoiceSettingsController = ReturnType<typeof createVoiceSettings>;
