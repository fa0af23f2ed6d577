/*
 * Shows a ringing call as a modal and sends the user's answer to `respondToMobileCall`.
 * `IncomingCall` reads the call from the store of incoming calls and decides whether it is shown;
 * `RingScreen` holds the error and the buttons; `useRinging` ties sound and vibration to the time
 * the screen waits for an answer. The screen does not close itself: it disappears when the store
 * no longer has the call, or when the user is on a call.
 */
import { fontWeight } from '@wemblix/client/appearance';
import { errorText } from '@wemblix/client/server';
import type { IncomingBotCall } from '@wemblix/schema/bots';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { StyleSheet, Text, Vibration, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import { showAlert } from '../platform/alerts';
import { isAppInForeground, isForegroundState, subscribeAppState } from '../platform/appForeground';
import { beginAudioUse } from '../platform/audioMode';
import { type AudioPlayer, createAudioPlayer } from '../platform/audioPlayer';
import { NativeActionButton } from '../ui/actionButton';
import { AlertText } from '../ui/alertText';
import { Modal } from '../ui/modal';
import { useOfflineError } from '../ui/offlineError';
import { useSecondTapGuard } from '../ui/secondTap';
import { cueFile } from '../voice/soundFiles';
import { useCallBotId } from './callStore';
import {
  type CallResponse,
  getIncomingCall,
  getIncomingState,
  respondToMobileCall,
  subscribeIncomingCalls,
} from './incomingCalls';

/** Alternating pauses and vibrations, in milliseconds. */
const VIBRATION = [0, 400, 300, 400, 1500];

/** Shows an incoming call over every screen, unless the user is already on a call. */
export function IncomingCall() {
  const { call, responding } = useSyncExternalStore(subscribeIncomingCalls, getIncomingState);
  const isOnCall = useCallBotId() !== undefined;
  const shown = isOnCall ? undefined : call;
  const callId = shown?.incomingCall.callId;
  // The user may be tapping on the screen below, or twice on "Decline" of the previous call.
  const unlessSecondTap = useSecondTapGuard(callId);
  // Must stay below the hooks, since React needs them to run in the same order on every render.
  // The key further down gives each call a fresh screen, without the error of the previous one.
  if (!shown) return null;
  return (
    <RingScreen
      key={callId}
      entry={shown}
      responding={responding}
      unlessSecondTap={unlessSecondTap}
    />
  );
}

interface RingScreenProps {
  entry: IncomingBotCall;
  responding: boolean;
  unlessSecondTap: (action: () => void) => void;
}

function RingScreen({ entry, responding, unlessSecondTap }: RingScreenProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const [error, setError] = useState('');
  useOfflineError(error, () => setError(''));
  // Falls silent while a response is being sent, and rings again if that fails and the call is
  // still there.
  useRinging(!responding);
  const respond = (response: CallResponse) => {
    setError('');
    respondToMobileCall(entry, response).catch((failure) => {
      const reason = errorText(failure, t('Something went wrong. Try again.'));
      // The call may have ended or been replaced while the request was running. An error set on
      // this screen would then not be seen, so an alert shows it instead.
      const isRinging = getIncomingCall()?.incomingCall.callId === entry.incomingCall.callId;
      // If answering fails, the app ends the call, which closes this screen.
      if (isRinging && response === 'decline') setError(reason);
      else void showAlert(entry.name, reason);
    });
  };
  // With an empty `onRequestClose`, Android's back button does not dismiss the call.
  return (
    <Modal onRequestClose={() => {}} animationType="fade" statusBarTranslucent>
      <View accessibilityViewIsModal aria-modal style={styles.screen}>
        <BotAvatar color={entry.color} avatarSet={entry.avatarSet} identity={entry.id} size={120} />
        {/* Browsers focus the first element that can be focused: a space that the user is typing must not decline. */}
        <View tabIndex={-1} style={styles.caller}>
          <Text style={styles.name}>{entry.name}</Text>
        </View>
        {error !== '' && <AlertText style={styles.error}>{error}</AlertText>}
        <View style={styles.buttons}>
          <NativeActionButton
            label={t('Decline')}
            prominence="destructive"
            fill={false}
            disabled={responding}
            onPress={() => unlessSecondTap(() => respond('decline'))}
          />
          <NativeActionButton
            label={t('Answer')}
            fill={false}
            disabled={responding}
            onPress={() => unlessSecondTap(() => respond('answer'))}
          />
        </View>
      </View>
    </Modal>
  );
}

/** Rings and vibrates in the foreground. In the background, the device does. */
function useRinging(isRinging: boolean) {
  useEffect(() => {
    if (!isRinging) return;
    let isOver = false;
    let player: AudioPlayer | undefined;
    const ring = (isForeground: boolean) => {
      if (isForeground) {
        // Repeats until cancelled. On Android, one round takes 400 + 300 + 400 + 1500 = 2600 ms.
        Vibration.vibrate(VIBRATION, true);
        // There is no player while the sound is still loading; it then starts itself as soon as it
        // is ready.
        player?.play().catch(() => {});
      } else {
        Vibration.cancel();
        player?.pause();
      }
    };
    const audioUse = beginAudioUse({ obeysSilence: true });
    audioUse
      .then(() => createAudioPlayer(cueFile('start')))
      .then((made) => {
        // The cleanup ran while the sound was loading and had no player to release, so it is
        // released here.
        if (isOver) return made.release();
        player = made;
        player.setLoop(true);
        // In the background, the player stays ready but silent until `ring` starts it on return to
        // the foreground.
        if (isAppInForeground()) return player.play();
      })
      .catch(() => {});
    // Starts the vibration at once. It does not depend on the sound, so it also works if the sound
    // fails to load.
    ring(isAppInForeground());
    const unsubscribe = subscribeAppState((state) => ring(isForegroundState(state)));
    return () => {
      isOver = true;
      unsubscribe();
      Vibration.cancel();
      player?.release();
      // `audioUse` resolves to the function that ends it. Waiting for it here also ends a use that
      // had not yet begun at cleanup.
      audioUse.then((end) => end()).catch(() => {});
    };
  }, [isRinging]);
}

/**
 * `caller` has an outline of zero width because browsers give it the first focus and would
 * otherwise draw a ring around the name.
 */
const createStyles = ({ tokens, native }: Theme) =>
  StyleSheet.create({
    screen: {
      flex: 1,
      alignItems: 'center',
      justifyContent: 'center',
      gap: 32,
      padding: 32,
      backgroundColor: native.page,
    },
    caller: { outlineStyle: 'solid', outlineWidth: 0 },
    name: {
      fontSize: 28,
      fontWeight: fontWeight.semibold,
      textAlign: 'center',
      color: tokens.foreground,
    },
    error: { textAlign: 'center', color: tokens.destructive },
    buttons: { flexDirection: 'row', gap: 32 },
  });
