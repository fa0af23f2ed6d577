/*
 * Shows three letters that rise and brighten one after another at the corner of a bot. A single
 * clock drives them all, and each letter subtracts its own delay before it looks up its height on
 * a common curve. When the user prefers reduced motion, the clock doesn't run and the letters get
 * no clock value, which draws them fully risen.
 */
import { sleepingLetterRise } from '@wemblix/client/avatars';
import { StyleSheet, View } from 'react-native';
import { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';

import { useMobileTokens } from '../appearance/theme';
import { Animated } from '../ui/libraries';
import { useLogoAvatarClock } from './animationClock';
import { useOnScreen } from './avatarVisibility';
import { useReducedMotion } from './reducedMotion';

/** Smaller letters would be illegible. */
export const SLEEPING_ZS_MIN_SIZE = 20;

/** `size` and `lift` are relative to the font size. */
const LETTERS = [
  { letter: 'z', size: 0.75, lift: 0, delayMs: 0 },
  { letter: 'z', size: 0.95, lift: 0.4, delayMs: 400 },
  { letter: 'Z', size: 1.2, lift: 0.85, delayMs: 800 },
];

/** Returns whether all letters are clearly visible. */
const areLettersHigh = (ms: number) =>
  LETTERS.every(({ delayMs }) => sleepingLetterRise(ms - delayMs) > 0.8);

/** Animated letters above a paused bot. */
export function SleepingZs({ size }: { size: number }) {
  const prefersReducedMotion = useReducedMotion();
  const isOnScreen = useOnScreen();
  // The predicate is true only while each letter has risen above 0.8, so a rest at such a moment
  // never leaves a faint letter behind.
  const milliseconds = useLogoAvatarClock(isOnScreen && !prefersReducedMotion, {
    mayRest: areLettersHigh,
  });
  // Font size that the letters and gaps scale with. A size of 62 gives 19, while 20 would give 6
  // and is raised to 10.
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
          milliseconds={prefersReducedMotion ? undefined : milliseconds}
        />
      ))}
    </View>
  );
}

function SleepingLetter({
  letter,
  fontSize,
  lift,
  delayMs,
  milliseconds,
}: {
  letter: string;
  fontSize: number;
  lift: number;
  delayMs: number;
  milliseconds?: SharedValue<number>;
}) {
  const { mutedForeground } = useMobileTokens();
  // A letter of 20 starts 3 below its place at an opacity of 0.2 and ends 2 above it at full
  // opacity.
  const motion = useAnimatedStyle(() => {
    // At 500 ms the three letters look up 500, 100 and -300, so the curve also receives negative
    // times.
    const risen = milliseconds ? sleepingLetterRise(milliseconds.value - delayMs) : 1;
    return {
      opacity: 0.2 + 0.8 * risen,
      transform: [{ translateY: (0.15 - 0.25 * risen) * fontSize }],
    };
  });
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
