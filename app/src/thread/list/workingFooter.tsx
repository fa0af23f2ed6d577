/*
 * Shows which bots are working below the newest message: an animated mark, with a line about the
 * activity next to it. The footer decides whether there is anything to show and what screen
 * readers hear, and passes the rest to the mark. With several bots, a timer moves the mark from
 * one to the next with a cross-fade. Motion depends on three things: reduced motion stops the
 * turns, fades and dots, leaving the screen pauses the turns and the dots' clock, and a lost
 * connection freezes the dots and clears the texts.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { avatarPhotoDot } from '@wemblix/client/avatars';
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import {
  Easing,
  FadeIn,
  FadeOut,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';

import { useI18n } from '../../appearance/language';
import { useMobileTokens } from '../../appearance/theme';
import { useLogoAvatarClock } from '../../avatars/animationClock';
import { useOnScreen } from '../../avatars/avatarVisibility';
import { BotAvatar } from '../../avatars/botAvatar';
import { useReducedMotion } from '../../avatars/reducedMotion';
import { useServerReachable } from '../../server/reachability';
import { Animated } from '../../ui/libraries';

export interface WorkingBot {
  id: string;
  name: string;
  /**
   * Either a color for the avatar or a `data:image/` URI. The latter is drawn as `PhotoDots`
   * instead of `BotAvatar`.
   */
  color: string;
  avatarSet?: string | null;
  status?: string | null;
  /** True while the bot is writing its reply. */
  composing: boolean;
}

interface ThreadWorkingFooterProps {
  /**
   * If empty, nothing is rendered.
   */
  bots: readonly WorkingBot[];
  /** Describes the current activity. */
  label: string;
  /** True while the list is scrolled to its end. */
  atBottom: boolean;
}

const MARK_SIZE = 28;
const ROW_HEIGHT = 40;
const ROW_MS = 260;
/**
 * A damping ratio below 1 lets the mark overshoot its full size before it settles.
 */
const MARK_SPRING = { duration: 480, dampingRatio: 0.6 };
/** How long each bot is shown if several are working. */
const TURN_MS = 2000;
/**
 * Well below `TURN_MS`, so a fade has ended before the next bot's turn.
 */
const CROSS_FADE_MS = 350;

/** Shown below the messages while bots are working. */
export function ThreadWorkingFooter({ bots, label, atBottom }: ThreadWorkingFooterProps) {
  const { t } = useI18n();
  // The activity is unknown while disconnected. Keeps its height, so that messages don't shift.
  const isKnown = useServerReachable();
  const [first] = bots;
  // Has to follow the hooks. Returning null also unmounts `ActivityMark`, so its entrance plays
  // again the next time a bot starts working.
  if (!first) return null;
  // A single bot with an empty name is called "Agent", because `||` replaces empty strings too.
  // With 3 bots, only the count is given.
  const text =
    bots.length === 1
      ? t('{name} is working', { name: first.name || t('Agent') })
      : t('{count} agents working', { count: bots.length });
  return (
    <View accessible={isKnown} aria-label={isKnown ? text : ''} style={styles.footer}>
      <ActivityMark
        bots={bots}
        label={isKnown ? label : ''}
        isKnown={isKnown}
        atBottom={atBottom}
      />
    </View>
  );
}

function ActivityMark(props: ThreadWorkingFooterProps & { isKnown: boolean }) {
  const { bots, label, isKnown, atBottom } = props;
  const { mutedForeground } = useMobileTokens();
  const isStill = useReducedMotion();
  const turn = useTurns(bots.length > 1 && !isStill);
  // `turn` grows without limit, and the remainder picks the bot: turn 5 of 3 bots is index 2, and
  // index 1 if one of them stops. The list must not be empty here, which the early return in the
  // footer ensures.
  const bot = bots[turn % bots.length]!;

  // With reduced motion both values start at their targets, so the animations below have no
  // distance to cover.
  const height = useSharedValue(isStill ? ROW_HEIGHT : 0);
  const scale = useSharedValue(isStill ? 1 : 0);
  // Grows the row once after mounting. The footer's `minHeight` reserves the same 40 points from
  // the start, so the messages don't move along with it.
  useEffect(() => {
    height.set(withTiming(ROW_HEIGHT, { duration: ROW_MS, easing: Easing.out(Easing.cubic) }));
  }, [height]);
  // If the user has scrolled up, the animation starts when they return.
  useEffect(() => {
    // The scale is never set back to 0, so a mark that has appeared stays when the user scrolls up
    // again.
    if (atBottom) scale.set(withSpring(1, MARK_SPRING));
  }, [atBottom, scale]);
  const rowStyle = useAnimatedStyle(() => ({ height: height.get() }));
  const markStyle = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }));

  // Same condition as for the turns. The face is keyed by the bot's id, so each change mounts a
  // new view while the old one fades out; `styles.face` is positioned absolutely to let the two
  // overlap.
  const fades = bots.length > 1 && !isStill;
  return (
    <Animated.View style={[styles.row, rowStyle]}>
      <Animated.View style={[styles.mark, markStyle]}>
        <Animated.View
          key={bot.id}
          entering={fades ? FadeIn.duration(CROSS_FADE_MS) : undefined}
          exiting={fades ? FadeOut.duration(CROSS_FADE_MS) : undefined}
          style={styles.face}
        >
          {bot.color.startsWith('data:image/') ? (
            <PhotoDots composing={bot.composing} isStill={isStill || !isKnown} />
          ) : (
            <BotAvatar
              color={bot.color}
              avatarSet={bot.avatarSet}
              identity={bot.id}
              size={MARK_SIZE}
              status={bot.status}
              motion="running"
              composing={bot.composing}
              pokeable
            />
          )}
        </Animated.View>
      </Animated.View>
      {label !== '' && (
        <Text numberOfLines={1} style={[styles.label, { color: mutedForeground }]}>
          {label}
        </Text>
      )}
    </Animated.View>
  );
}

/** Counts up every `TURN_MS` while visible. */
function useTurns(isOn: boolean): number {
  // Keeps its count while paused, so the same bot is shown on return, for a full `TURN_MS`.
  const [turn, setTurn] = useState(0);
  const isSeen = useOnScreen();
  useEffect(() => {
    if (!isOn || !isSeen) return;
    const timer = setInterval(() => setTurn((last) => last + 1), TURN_MS);
    return () => clearInterval(timer);
  }, [isOn, isSeen]);
  return turn;
}

/** Replaces a photo, which can't be animated. */
function PhotoDots({ composing, isStill }: { composing: boolean; isStill: boolean }) {
  // `useOnScreen()` must stay the left operand: after `&&` the hook would be skipped whenever
  // `isStill` is true.
  const clock = useLogoAvatarClock(useOnScreen() && !isStill);
  return (
    <View aria-hidden style={styles.dots}>
      {[0, 1, 2].map((slot) => (
        <PhotoDot key={slot} slot={slot} clock={clock} composing={composing} isStill={isStill} />
      ))}
    </View>
  );
}

interface PhotoDotProps {
  slot: number;
  clock: SharedValue<number>;
  composing: boolean;
  isStill: boolean;
}

function PhotoDot({ slot, clock, composing, isStill }: PhotoDotProps) {
  const { mutedForeground } = useMobileTokens();
  // When still, all three dots share a fixed opacity. Otherwise each one follows the shared clock,
  // offset by its slot.
  const style = useAnimatedStyle(() => ({
    opacity: isStill ? 0.6 : avatarPhotoDot(slot, clock.get(), composing),
  }));
  return <Animated.View style={[styles.dot, { backgroundColor: mutedForeground }, style]} />;
}

/**
 * The dots fit into the mark: 3 * 6 + 2 * 4 = 26 of 28 points.
 */
const styles = StyleSheet.create({
  footer: { minHeight: ROW_HEIGHT, marginTop: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, overflow: 'hidden' },
  mark: { width: MARK_SIZE, height: MARK_SIZE },
  face: { position: 'absolute' },
  label: { ...typeScale.secondary, fontWeight: fontWeight.regular, flexShrink: 1 },
  dots: {
    width: MARK_SIZE,
    height: MARK_SIZE,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
  },
  dot: { width: 6, height: 6, borderRadius: 3 },
});
