/*
 * Turns the choices of a question into named voices with a sample button each. Voice ids are
 * looked up in a catalog requested through the given space, and the resulting list goes to
 * `AskChoices` next to the original actions. Until the catalog is there, choices with a voice are
 * left out, and a failed load shows a button to try again.
 */
import { useState } from 'react';
import { View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { rpcIn } from '../../server/spaceCall';
import { NativeActionButton } from '../../ui/actionButton';
import { useCallAudioBusy } from '../../voice/callAudioHold';
import { useCallVoiceCatalog, VoiceSampleButton } from '../../voice/voiceSamples';
import type { AskActionsProps } from './askActions';
import { AskChoices } from './askChoices';

/** Answers that stand for voices, each with a sample. Omits voices that the server doesn't have. */
export function VoiceChoices({
  actions,
  botId,
  spaceId,
  disabled = false,
  ...props
}: AskActionsProps) {
  const { t } = useI18n();
  // The initializer runs once, so the catalog hook gets the same function on each render.
  const [call] = useState(() => rpcIn(spaceId));
  const voices = useCallVoiceCatalog(!disabled, undefined, call);
  const catalog = voices.data;
  const isCalling = useCallAudioBusy();

  const offered = actions.flatMap(({ id, label, voiceId }) => {
    // A disabled question keeps all its choices under their own labels, whatever the catalog
    // contains.
    if (!voiceId || disabled) return { id, label };
    // A current id has to match exactly, a former one in any case: 'Alto' finds a voice with the
    // legacy id 'alto'.
    const voice = catalog?.voices.find(
      (known) =>
        known.id === voiceId ||
        known.legacyIds.some((old) => old.toLowerCase() === voiceId.toLowerCase()),
    );
    // The empty array makes `flatMap` drop the choice.
    if (!voice && catalog?.provider !== 'legacy') return [];
    const name = voice?.name ?? label;
    const sample = (
      <VoiceSampleButton
        key={voiceId}
        voiceId={voice?.id ?? voiceId}
        name={name}
        callPreview={catalog?.provider === 'managed' && botId ? { botId } : undefined}
      />
    );
    return { id, label: name, beside: sample };
  });
  return (
    <View style={{ gap: 8 }}>
      {voices.error && !catalog && (
        <NativeActionButton
          label={t('Could not load voices')}
          prominence="secondary"
          icon={{ android: 'refresh' }}
          busy={voices.loading}
          onPress={voices.reload}
        />
      )}
      <AskChoices {...props} actions={actions} offered={offered} disabled={disabled || isCalling} />
    </View>
  );
}
