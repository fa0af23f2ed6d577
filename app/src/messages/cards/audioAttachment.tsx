/*
 * Shows a recording in a message with its name, a play or pause button, the elapsed and total
 * time, and a share button. An outer component keys the inner one by the file's identity, so
 * another file gets a fresh player and state. The inner one draws the state that a hook receives
 * from the attachment player, and sends presses back to it. Sharing downloads the file separately
 * and doesn't touch playback.
 */
import type { ArtifactTarget } from '@wemblix/client/artifacts';
import { playingTime } from '@wemblix/client/text';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../../appearance/theme';
import { audioArtifactUri } from '../../artifacts/artifactCache';
import { downloadMobileArtifact, useShareSheet } from '../../artifacts/shareArtifact';
import { AlertText } from '../../ui/alertText';
import { showFailure } from '../../ui/failureAlert';
import { GlassIconButton } from '../../ui/glass';
import type { MessageActionProps } from '../messageProps';
import {
  type AttachmentAudioPlayer,
  createAttachmentAudioPlayer,
  INITIAL_ATTACHMENT_AUDIO_STATE,
} from './attachmentPlayer';

interface AudioAttachmentProps {
  /** Conversation of the recording. */
  target: ArtifactTarget;
  artifactId: string;
  name: string;
  mimeType: string;
  /**
   * Replaces the theme's colors for the name, icons, time and error text alike.
   */
  labelColor?: string;
  pressableProps: MessageActionProps;
}

/** A recording with an inline player. */
export function AudioAttachment(props: AudioAttachmentProps) {
  const { target, artifactId, mimeType } = props;
  // `name` is left out of the key, so a renamed recording plays on. A change of the other three
  // unmounts the old player, which disposes it.
  return <Recording key={JSON.stringify([target, artifactId, mimeType])} {...props} />;
}

function Recording(props: AudioAttachmentProps) {
  const { target, artifactId, name, mimeType, labelColor, pressableProps } = props;
  // The wrapper takes the long press but is hidden from accessibility, so that the buttons inside
  // stay separate elements. The remaining props therefore go to the name.
  const { onLongPress, ...accessibility } = pressableProps;
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  const { state, toggle } = useRecording(props);
  const { loading, playing, currentTime, duration, error } = state;
  const ink = labelColor ?? tokens.foreground;
  const quietInk = labelColor ?? tokens.mutedForeground;
  const { isDownloading, share } = useShareSheet();
  const shareRecording = () =>
    void showFailure(
      () => share(() => downloadMobileArtifact(target, artifactId, name, mimeType)),
      t('Could not share file'),
    );
  return (
    <Pressable
      accessible={false}
      importantForAccessibility="no"
      tabIndex={-1}
      onLongPress={onLongPress}
      style={styles.player}
    >
      <Text {...accessibility} numberOfLines={1} style={[styles.name, { color: ink }]}>
        {name}
      </Text>
      <View style={styles.row}>
        {loading ? (
          <ActivityIndicator size="small" color={ink} style={styles.button} />
        ) : (
          <GlassIconButton
            android={playing ? 'pause' : 'play'}
            accessibilityLabel={t(playing ? 'Pause' : 'Play')}
            color={ink}
            fallbackStyle={styles.circle}
            onPress={toggle}
          />
        )}
        <Text style={[styles.time, { color: quietInk }]}>
          {`${playingTime(currentTime)} / ${playingTime(duration)}`}
        </Text>
        <GlassIconButton
          android="share-outline"
          accessibilityLabel={t('Share {name}', { name })}
          color={ink}
          fallbackStyle={styles.circle}
          busy={isDownloading}
          onPress={shareRecording}
        />
      </View>
      {error && (
        <AlertText style={[styles.error, labelColor ? { color: labelColor } : null]}>
          {t('Could not play that clip.')}
        </AlertText>
      )}
    </Pressable>
  );
}

/** The player is disposed on unmount. */
function useRecording({ target, artifactId, mimeType }: AudioAttachmentProps) {
  const [state, setState] = useState(INITIAL_ATTACHMENT_AUDIO_STATE);
  // A ref, because the player is created in an effect and replacing it needs no render. A press
  // before that does nothing.
  const player = useRef<AttachmentAudioPlayer>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the component's key contains them all.
  useEffect(() => {
    // Mounting creates the player but fetches nothing: the URI is resolved on the first play.
    const created = createAttachmentAudioPlayer(
      () => audioArtifactUri(target, artifactId, mimeType),
      setState,
    );
    player.current = created;
    // Can be passed without its object, since `dispose` uses closure variables and not `this`.
    return created.dispose;
  }, []);
  // The promise can be dropped because `toggle` turns failures into the `error` state.
  return { state, toggle: () => void player.current?.toggle() };
}

/**
 * Tabular digits have equal widths, so the time doesn't jitter while it counts.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    player: { minWidth: 230, maxWidth: '100%', gap: 8 },
    name: { fontSize: 15 },
    row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    button: { width: 40, height: 40 },
    circle: { backgroundColor: tokens.accent },
    time: { flex: 1, fontSize: 13, fontVariant: ['tabular-nums'] },
    error: { fontSize: 13, color: tokens.destructive },
  });
