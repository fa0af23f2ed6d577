/*
 * Shows a player bar below the app's screens while something is read aloud outside a call. Both
 * components subscribe to the shared playback state: the outer one decides whether the bar takes
 * up space, the inner one draws the speaker and the buttons. The buttons call the speech engine,
 * and the bar changes once the playback state does.
 */
import { nameColor } from '@wemblix/client/avatars';
import { type ReactNode, useEffect, useSyncExternalStore } from 'react';
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context';

import { useI18n } from '../appearance/language';
import { type Theme, useMobileTokens, useTheme, useThemedStyles } from '../appearance/theme';
import { keepScreenAwake } from '../platform/keepAwake';
import { GlassIconButton, GlassSurface } from '../ui/glass';
import { NativeSymbol } from '../ui/symbol';
import { useCallAudioBusy } from './callAudioHold';
import { getVoicePlaybackState, subscribeVoicePlayback } from './playbackState';
import { pauseVoicePlayback, resumeVoicePlayback, stopVoicePlayback } from './speechEngine';

/** Renders the screens, and below them the bar for what is read aloud. */
export function AboveReadAloudBar({ children }: { children: ReactNode }) {
  // These are the insets from outside the provider below. With a bottom inset of 34, the screens
  // get 0 while the bar is shown, and the bar's bottom margin is 34 + 8 = 42.
  const insets = useSafeAreaInsets();
  const { background } = useMobileTokens();
  // The snapshot is a boolean, so pausing or resuming doesn't render this component again. Only a
  // change to or from idle does.
  const isSpeaking = useSyncExternalStore(
    subscribeVoicePlayback,
    () => getVoicePlaybackState().status !== 'idle',
  );
  // Calls have their own card.
  const isReading = !useCallAudioBusy() && isSpeaking;
  // The bar contains the bottom inset, so the screens above it need none.
  const above = isReading ? { ...insets, bottom: 0 } : insets;
  // The provider stays in place whether or not the bar is shown, so the screens keep their state
  // when speech starts or ends.
  return (
    <>
      <SafeAreaInsetsContext.Provider value={above}>{children}</SafeAreaInsetsContext.Provider>
      <View style={{ backgroundColor: background }}>
        {isReading && <VoicePlayerBar style={{ marginTop: 8, marginBottom: insets.bottom + 8 }} />}
      </View>
    </>
  );
}

/** Shows who is speaking, with buttons to pause and stop. Renders nothing while nobody speaks. */
export function VoicePlayerBar({ style }: { style?: StyleProp<ViewStyle> }) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  const state = useSyncExternalStore(subscribeVoicePlayback, getVoicePlaybackState);
  const { status, canPause, speaker } = state;
  // Pausing, stopping or unmounting runs the effect's cleanup, which is whatever `keepScreenAwake`
  // returned.
  const isPlaying = status === 'playing';
  // Android pauses the speech when the screen turns off.
  useEffect(() => (isPlaying ? keepScreenAwake('wemblet-read-aloud') : undefined), [isPlaying]);
  // This return must stay below the hooks, since React needs the same hooks in each render.
  if (status === 'idle') return null;
  // Speech without a speaker gets the plain text color. An empty name is shown as "Bot", like a
  // missing one.
  const color = speaker ? nameColor(speaker.color, tokens) : tokens.foreground;
  const button = { color: tokens.foreground, fallbackStyle: styles.button };
  // Device speech can't be paused, so it only gets the stop button. Server clips get pause or play
  // as well, depending on the status.
  return (
    <GlassSurface style={[styles.bar, style]} fallbackStyle={styles.fill}>
      <NativeSymbol android="pulse" size={18} color={color} />
      <Text numberOfLines={1} style={[styles.name, { color }]}>
        {speaker?.name || t('Bot')}
      </Text>
      {status === 'paused' && (
        <GlassIconButton
          {...button}
          android="play"
          accessibilityLabel={t('Play')}
          onPress={resumeVoicePlayback}
        />
      )}
      {isPlaying && canPause && (
        <GlassIconButton
          {...button}
          android="pause"
          accessibilityLabel={t('Pause')}
          onPress={pauseVoicePlayback}
        />
      )}
      <GlassIconButton
        {...button}
        android="stop"
        accessibilityLabel={t('Stop')}
        onPress={stopVoicePlayback}
      />
    </GlassSurface>
  );
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    bar: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      marginHorizontal: 16,
      paddingStart: 16,
      paddingEnd: 8,
      paddingVertical: 6,
      borderRadius: 26,
    },
    fill: {
      backgroundColor: tokens.glassFill,
      borderWidth: StyleSheet.hairlineWidth,
      borderColor: tokens.glassStroke,
    },
    name: { flex: 1, fontSize: 15, fontWeight: '600' },
    button: { backgroundColor: tokens.accent },
  });
