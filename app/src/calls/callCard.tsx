/*
 * Shows the current call from the call store as a floating card, with the bot, the controls,
 * notices and an optional transcript. The outer component stays mounted between calls and measures
 * the card, so that it can leave an empty area of the same height for a moment after the call.
 * Everything that should last only as long as a call lives in the inner component, which receives
 * the snapshot as a prop. Changes go back through the store, from where they reach the card as a
 * new snapshot. The user's own initial is kept in a separate store, tied to the session.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import type { CallExchange } from '@wemblix/client/calls';
import { threadRouteId } from '@wemblix/client/chats';
import { selectableTextFromMarkdown } from '@wemblix/client/messages';
import { accountDisplay } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { t as translate } from '@wemblix/i18n';
import { router } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import { useInboxBot } from '../chats/chatDirectory';
import { useSaidAloud } from '../platform/announce';
import { rpc } from '../server/procedureCall';
import { currentSessionGeneration } from '../session/sessionToken';
import { GlassSurface } from '../ui/glass';
import { useOfflineError } from '../ui/offlineError';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { CallControls } from './callControls';
import { useCallInBackground } from './callInBackground';
import { type CallSessionSnapshot, publishCall, useCallSession } from './callStore';
import { Waveform } from './waveform';

const MOST_LINES = 4;
/** A long reply must not cover the screen. */
const LINE_ROWS = 4;

/** How long taps in the card's area are ignored after a call: "Hang up" may have been tapped twice. */
const SECOND_TAP_MS = 400;

/** The current call, above every screen. */
export function CallCard() {
  const call = useCallSession();
  const styles = useThemedStyles(createStyles);
  const { top } = useSafeAreaInsets();
  const [height, setHeight] = useState(0);
  const isOver = !call;
  // Depends on whether there is a call, not on the snapshot, so updates during a call don't rerun
  // it. A new call within the delay cancels the timer through the cleanup.
  useEffect(() => {
    if (!isOver) return;
    // `setTimeout` passes its third argument on to `setHeight`: 400 ms after the call, the height
    // becomes 0 and the placeholder goes away.
    const timer = setTimeout(setHeight, SECOND_TAP_MS, 0);
    return () => clearTimeout(timer);
  }, [isOver]);
  // The height outlives the call: it is 0 before the first layout, so nothing is rendered, but
  // after a call it still holds the last measured value and the placeholder takes the card's
  // place.
  if (!call && !height) return null;
  return (
    <View pointerEvents="box-none" style={[styles.place, { top: top + 52 }]}>
      {call ? (
        <View onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
          <OpenCallCard call={call} />
        </View>
      ) : (
        <View collapsable={false} style={[styles.card, { height }]} />
      )}
    </View>
  );
}

function OpenCallCard({ call }: { call: CallSessionSnapshot }) {
  const styles = useThemedStyles(createStyles);
  // Called here and not in `CallCard`, so that its effects are cleaned up when the call leaves the
  // store and this component unmounts.
  useCallInBackground(call);
  // The callback clears the caption in the store, which removes the message from both the notice
  // and the transcript.
  useOfflineError(call.caption, () => publishCall({ caption: '' }));
  // Announce only notices to screen readers: what is spoken in the call is audible anyway.
  useSaidAloud(call.notice);
  // The transcript contains the caption. Without it, errors must still be visible.
  const notice = call.notice ?? (call.transcriptOpen ? '' : call.caption);
  return (
    <GlassSurface style={styles.card} fallbackStyle={styles.fill}>
      <Speakers call={call} />
      <CallControls call={call} />
      {notice !== '' && (
        <Text aria-live="polite" numberOfLines={LINE_ROWS} style={styles.notice}>
          {notice}
        </Text>
      )}
      {call.transcriptOpen && <Transcript call={call} />}
    </GlassSurface>
  );
}

function Speakers({ call }: { call: CallSessionSnapshot }) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  const { botId, botName, botColor, botAvatarSet, spaceId, phase } = call;
  // A transferred call lacks the avatar set of the next bot.
  const { color, avatarSet } = useInboxBot(botId) ?? { color: botColor, avatarSet: botAvatarSet };
  const initial = useOwnInitial();
  // `threadRouteId` gives the route an identity, so a thread that is already open is reused
  // instead of being stacked a second time. Without a space, the spread adds no `spaceId`
  // parameter at all.
  const openThread = () =>
    router.push(
      { pathname: '/thread', params: { botId, name: botName, ...(spaceId && { spaceId }) } },
      { dangerouslySingular: threadRouteId },
    );
  return (
    <View style={styles.speakers}>
      <BotAvatar color={color} avatarSet={avatarSet} identity={botId} size={28} motion="live" />
      <Touchable
        role="button"
        accessibilityLabel={t('On a call with {name}', { name: botName })}
        hitSlop={8}
        onPress={openThread}
        style={styles.title}
      >
        <NativeSymbol android="call" size={13} color={tokens.success} />
        <Text numberOfLines={1} style={styles.name}>
          {botName}
        </Text>
      </Touchable>
      <Waveform phase={phase} />
      <View style={styles.self}>
        <Text style={styles.initial}>{initial}</Text>
      </View>
    </View>
  );
}

function Transcript({ call }: { call: CallSessionSnapshot }) {
  const styles = useThemedStyles(createStyles);
  const { exchanges, caption, heard } = call;
  // Also the offset for the keys, so a line keeps its key while the window moves. With 7
  // exchanges, `first` is 3 and the keys are 3 to 6; after an eighth, they are 4 to 7, and three
  // lines keep their elements. Fewer than four exchanges give 0, not a negative index, which
  // `slice` would count from the end.
  const first = Math.max(0, exchanges.length - MOST_LINES);
  const last = exchanges.at(-1);
  // Once sent, the user's words are in the last line, too.
  const isListed = last?.role === 'user' && last.text === heard;
  // A caption takes precedence and is shown even if `heard` is already listed. Only the heard
  // words are checked against the last line, and only by exact text.
  const current = caption || (isListed ? '' : heard);
  return (
    <View style={styles.transcript}>
      {exchanges.slice(first).map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines are only appended
        <Line key={first + index} line={line} />
      ))}
      {current !== '' && <Line line={{ role: 'user', text: current }} />}
    </View>
  );
}

function Line({ line: { role, text } }: { line: CallExchange }) {
  const styles = useThemedStyles(createStyles);
  // Only the bot's text is treated as Markdown; the user's words appear exactly as they are.
  const isBot = role === 'bot';
  return (
    <Text numberOfLines={LINE_ROWS} style={isBot ? styles.botLine : styles.mutedLine}>
      {isBot ? selectableTextFromMarkdown(text) : text}
    </Text>
  );
}

/** Cached for the session: the next one may belong to another user. */
const ownInitial = createObservableStore<{ session: number; initial: string } | undefined>(
  undefined,
);

/**
 * Returns an empty string until the account has loaded, and also if the request fails. A failure
 * isn't stored, so the next mount tries again, while a stored initial, even an empty one, spares
 * later calls in the same session the request.
 */
function useOwnInitial(): string {
  useEffect(() => {
    // Captured before the request, so that the answer can be matched to the session that asked for
    // it.
    const session = currentSessionGeneration();
    if (ownInitial.getSnapshot()?.session === session) return;
    rpc('me').then(
      (me) => {
        // The session may have changed while the request was running. Storing the answer then
        // would replace the new user's entry with the previous user's initial.
        if (session !== currentSessionGeneration()) return;
        const initial = accountDisplay(me, translate('You')).initial ?? '';
        ownInitial.set({ session, initial });
      },
      () => {},
    );
  }, []);
  const cached = useSyncExternalStore(ownInitial.subscribe, ownInitial.getSnapshot);
  // Checked again on reading, because the store keeps the old entry after a change of session
  // until a new one is set.
  return cached?.session === currentSessionGeneration() ? cached.initial : '';
}

const createStyles = ({ tokens }: Theme) => {
  // Shared base of the notice and both kinds of transcript line. `botLine` must set its colour
  // after the spread, or the muted one would win.
  const line = { ...typeScale.secondary, color: tokens.mutedForeground };
  return StyleSheet.create({
    place: { position: 'absolute', left: 0, right: 0, alignItems: 'center' },
    card: { width: 320, padding: 12, borderRadius: 18 },
    fill: {
      borderWidth: StyleSheet.hairlineWidth,
      borderColor: tokens.glassStroke,
      backgroundColor: tokens.glassFill,
      boxShadow: '0 8px 24px rgba(0, 0, 0, 0.18)',
    },
    speakers: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    title: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    name: { maxWidth: 110, ...typeScale.cardTitle, color: tokens.foreground },
    self: {
      width: 28,
      height: 28,
      borderRadius: 14,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: tokens.muted,
    },
    initial: { fontSize: 13, fontWeight: fontWeight.semibold, color: tokens.mutedForeground },
    notice: { ...line, marginTop: 10, textAlign: 'center' },
    transcript: {
      marginTop: 12,
      paddingTop: 10,
      gap: 4,
      borderTopWidth: StyleSheet.hairlineWidth,
      borderTopColor: tokens.border,
    },
    botLine: { ...line, color: tokens.foreground },
    mutedLine: line,
  });
};
