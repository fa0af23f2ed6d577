import { settleDeletion } from '@wemblix/client/server';
import type { SettingsTarget } from '@wemblix/client/spaces';
import { isSameValue } from '@wemblix/client/state';
import { OPENAI_COMPATIBLE_PROVIDER_ID } from '@wemblix/schema/models';
import { useIsFocused } from 'expo-router';
import { useEffect, useState } from 'react';

import { useI18n } from '../appearance/language';
import { useServerRead } from '../server/serverRead';
import { settingsRpc } from '../settings/settingsRpc';
import { useEditor } from '../ui/editor';
import { isCallAudioBusy, subscribeCallAudio } from './callAudioHold';
import { useDevicePreference } from './devicePreference';
import { voiceSampleText } from './deviceVoices';
import { createSpeechOwner, speakText, stopSpeaking } from './speechEngine';
import { loadDeviceVoiceEnabled, saveDeviceVoiceEnabled } from './speechRoute';

/** The provider for which the user can type any speech model. */
const TYPED_MODEL_PROVIDER = 'fish-audio';
const MIN_KEY_LENGTH = 8;

/** The text fields of a connection. Its other settings are chosen from lists. */
export interface VoiceForm {
  apiKey: string;
  baseUrl: string;
  ttsModel: string;
  sttModel: string;
  speechModel: string;
}

/** The user's choices on this screen. */
interface Choice {
  provider: string;
  voiceId?: string;
  /**
   * The whole form, once the user has edited a field. Stored with its provider, so that a key is never sent
   * to another provider or address than the one it was typed for.
   */
  typed?: VoiceForm;
}

/** State and actions of the voice settings, for the account or for one space. */
export function useVoiceSettings(target: SettingsTarget) {
  const { t } = useI18n();
  const { scope } = target;
  const isAccount = scope === 'account';
  const call = settingsRpc(target);
  const failure = t('Could not load voice settings');
  const { data, error, loading, reload } = useServerRead(
    ['voiceSettings', target],
    async () => {
      const [catalog, connections, status] = await Promise.all([
        call('voice/catalog'),
        call('voice/credentials', { scope }),
        call('voice/status', { scope }),
      ]);
      return { catalog, connections, status };
    },
    { failure },
  );
  const { catalog = [], connections = [], status } = data ?? {};
  const device = useDevicePreference('deviceVoice', {
    load: () => loadDeviceVoiceEnabled(),
    save: saveDeviceVoiceEnabled,
    enabled: isAccount,
  });
  const isDeviceKnown = !isAccount || device.value !== undefined || device.error !== undefined;
  const byDevice = isDeviceKnown ? isAccount && device.value === true : undefined;

  const [choice, setChoice] = useState<Choice>();
  const isFocused = useIsFocused();
  useEffect(() => {
    // The active provider may have changed in the meantime.
    if (isFocused) setChoice((current) => (current?.typed ? current : undefined));
  }, [isFocused]);
  const active = catalog.find(({ id }) => id === status?.provider) ?? catalog[0];
  const provider = choice?.provider ?? active?.id ?? '';
  const entry = catalog.find(({ id }) => id === provider);
  const connectionOf = (id: string) => connections.find((other) => other.provider === id);
  const connection = connectionOf(provider);
  const voiceId = choice?.voiceId ?? connection?.voiceId;
  const voices = useServerRead(
    ['voice/voices', target, provider],
    () => call('voice/voices', { provider, scope }),
    { failure, enabled: connection !== undefined },
  );

  const isSelfHosted = provider === OPENAI_COMPATIBLE_PROVIDER_ID;
  const takesTypedModel = provider === TYPED_MODEL_PROVIDER && !entry?.speechModels;
  const saved: VoiceForm = {
    apiKey: '',
    baseUrl: connection?.endpoint ?? '',
    ttsModel: connection?.ttsModel ?? '',
    sttModel: connection?.sttModel ?? '',
    speechModel: (takesTypedModel && connection?.speechModel) || '',
  };
  const form = choice?.typed ?? saved;
  const isFilledIn = isSelfHosted
    ? form.baseUrl.trim() !== ''
    : form.apiKey.trim().length >= MIN_KEY_LENGTH;
  const canConnect = entry !== undefined && (entry.keyless || isFilledIn);
  /** True if only the speech model was edited, which needs no new connection. */
  const isModelOnly =
    choice?.typed !== undefined && connection && takesTypedModel && form.apiKey === '';

  const connect = () => {
    const typed = (text: string) => text.trim() || undefined;
    return call('voice/connect', {
      provider,
      scope,
      apiKey: typed(form.apiKey),
      voiceId: voiceId || undefined,
      ...(takesTypedModel && { speechModel: form.speechModel.trim() }),
      ...(isSelfHosted && {
        baseUrl: typed(form.baseUrl),
        ttsModel: typed(form.ttsModel),
        sttModel: typed(form.sttModel),
      }),
    });
  };
  const setSpeechModel = (speechModel: string) =>
    call('voice/setSpeechModel', { provider, scope, speechModel: speechModel.trim() });
  const editor = useEditor({
    draft: byDevice ? saved : form,
    saved,
    canSave: canConnect || isModelOnly,
    async save() {
      try {
        await (isModelOnly ? setSpeechModel(form.speechModel) : connect());
      } finally {
        // After a lost response, the server may have another provider than before.
        await Promise.all([reload(), connection && voices.reload()]);
      }
      setChoice({ provider });
    },
    failure: isModelOnly ? t('Could not save that speech model') : t('Could not connect'),
  });

  /** Runs a request that does not save the edited fields. */
  const run = (task: () => Promise<unknown>, fallback: string) =>
    editor.run(async () => {
      await task();
      return false;
    }, fallback);
  /** Shows the choice at once, and restores the previous one if the request fails. */
  const choose = (next: Choice | undefined, request: () => Promise<unknown>, fallback: string) =>
    run(async () => {
      setChoice(next);
      try {
        await request();
      } catch (reason) {
        setChoice(choice);
        throw reason;
      } finally {
        await reload();
      }
    }, fallback);

  return {
    /** Undefined until it has loaded. */
    status,
    catalog,
    provider,
    entry,
    connection,
    connectionOf,
    voices: (connection && voices.data) ?? [],
    voiceId,
    form,
    canConnect,
    isSelfHosted,
    takesTypedModel,
    /** True if the device itself speaks, undefined until this has loaded. Always false for a space. */
    byDevice,
    busy: editor.busy,
    loading: byDevice === undefined || (loading && !data),
    error: editor.error ?? error ?? device.error ?? (connection && voices.error),
    reload,

    type(field: keyof VoiceForm, text: string) {
      const typed = { ...form, [field]: text };
      setChoice({ ...choice, provider, typed: isSameValue(typed, saved) ? undefined : typed });
    },
    connect: editor.save,
    saveTypedModel: () => void (isModelOnly && editor.save()),
    disconnect: (id: string) =>
      choose(
        { provider },
        () => settleDeletion(() => call('voice/disconnect', { provider: id })),
        t('Could not disconnect'),
      ),
    toggleDevice: () => run(() => device.choose(!byDevice), t('Could not save that preference')),
    chooseProvider: (id: string) =>
      choose(
        id === provider ? choice : { provider: id },
        async () => {
          const itsVoice = connectionOf(id)?.voiceId;
          if (itsVoice && status?.provider !== id)
            await call('voice/setVoice', { voiceId: itsVoice, provider: id, scope });
          if (isAccount) await device.choose(false);
        },
        t('Could not save that voice'),
      ),
    chooseVoice: (id: string) =>
      choose(
        { ...choice, provider, voiceId: id },
        () => call('voice/setVoice', { voiceId: id, provider, scope }),
        t('Could not save that voice'),
      ),
    chooseSpeechModel: (id: string) =>
      id !== connection?.speechModel &&
      choose(choice, () => setSpeechModel(id), t('Could not save that speech model')),
    hearSample: () =>
      run(async () => {
        if (!(await playSample())) throw new Error(t('Connect a voice provider first.'));
      }, t('Could not play a sample')),
  };
}
export type VoiceSettingsState = ReturnType<typeof useVoiceSettings>;

/** Plays a sample of the voice that reads replies aloud. Resolves to false if there is none. A call stops it. */
async function playSample(): Promise<boolean> {
  const owner = createSpeechOwner();
  const unsubscribe = subscribeCallAudio(() => isCallAudioBusy() && stopSpeaking(owner));
  let wasStopped = false;
  const onStop = () => {
    wasStopped = true;
  };
  try {
    return (await speakText(voiceSampleText(), { scope: 'account', owner, onStop })) || wasStopped;
  } finally {
    unsubscribe();
  }
}
