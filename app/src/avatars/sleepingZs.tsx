import { StyleSheet, View } from 'react-native';

import { useMobileTokens } from '../appearance/theme';
import { Animated } from '../ui/libraries';
import { useAvatarOnScreen } from './avatarVisibility';
import { useReducedMotion } from './reducedMotion';

/** Below this size the letters could not be read. */
export const SLEEPING_ZS_MIN_SIZE = 20;

/** Sizes and lifts in letter units. */
const LETTERS = [
  { letter: 'z', size: 0.75, lift: 0, delayMs: 0 },
  { letter: 'z', size: 0.95, lift: 0.4, delayMs: 400 },
  { letter: 'Z', size: 1.2, lift: 0.85, delayMs: 800 },
];
const CYCLE_MS = 2400;

/** The letters that drift up from a bot that is paused. */
export function SleepingZs({ size }: { size: number }) {
  const wantsStillness = useReducedMotion();
  const isOnScreen = useAvatarOnScreen();
  const unit = Math.max(10, Math.round(0.3 * size));
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={[styles.letters, { top: -0.35 * unit, right: -0.5 * unit, gap: 0.05 * unit }]}
    >
      {LETTERS.map(({ letter, size, lift, delayMs }) => (
        <SleepingLetter
          key={delayMs}
          letter={letter}
          fontSize={size * unit}
          lift={lift * unit}
          delayMs={delayMs}
          drifts={!wantsStillness}
          isSeen={isOnScreen}
        />
      ))}
    </View>
  );
}

/** A letter, from 0 when it is faint and low to 1 when it is bright and high. */
const risen = (phase: number, fontSize: number) => ({
  opacity: 0.2 + 0.8 * phase,
  transform: [{ translateY: (0.15 - 0.25 * phase) * fontSize }],
});

function SleepingLetter({
  letter,
  fontSize,
  lift,
  delayMs,
  drifts,
  isSeen,
}: {
  letter: string;
  fontSize: number;
  lift: number;
  delayMs: number;
  drifts: boolean;
  isSeen: boolean;
}) {
  const { mutedForeground } = useMobileTokens();
  const [low, high] = [risen(0, fontSize), risen(1, fontSize)];
  // Keyframes, since these run by themselves: no code is called for a frame.
  const motion = drifts
    ? {
        ...low,
        animationName: { '0%': low, '40%': high, '60%': high, '100%': low },
        animationDuration: CYCLE_MS,
        animationDelay: delayMs,
        animationIterationCount: 'infinite' as const,
        animationTimingFunction: 'ease-in-out' as const,
        animationPlayState: isSeen ? ('running' as const) : ('paused' as const),
      }
    : high;
  return (
    <Animated.Text
      allowFontScaling={false}
      style={[
        styles.letter,
        { fontSize, lineHeight: fontSize, marginBottom: lift, color: mutedForeground },
        motion,
      ]}
    >
      {letter}
    </Animated.Text>
  );
}

const styles = StyleSheet.create({
  letters: {
    position: 'absolute',
    flexDirection: 'row',
    alignItems: 'flex-end',
    pointerEvents: 'none',
  },
  letter: { fontWeight: '700' },
});
