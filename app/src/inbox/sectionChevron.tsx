/*
 * Draws the small arrow of a section, which turns over 220 ms when the section opens or closes.
 */
import { Easing, ReduceMotion, useAnimatedStyle, withTiming } from 'react-native-reanimated';

import { useTheme } from '../appearance/theme';
import { Animated } from '../ui/libraries';
import { NativeSymbol } from '../ui/symbol';

// In a file of its own, since it loads the animation library.
const TURN = {
  duration: 220,
  easing: Easing.out(Easing.cubic),
  reduceMotion: ReduceMotion.System,
};

export function SectionChevron({ collapsed }: { collapsed: boolean }) {
  const { native } = useTheme();
  // The arrow points forward at 0 degrees and down at 90. If the system asks for reduced motion,
  // the arrow takes its new angle without the turn.
  const turned = useAnimatedStyle(() => ({
    transform: [{ rotate: withTiming(collapsed ? '0deg' : '90deg', TURN) }],
  }));
  return (
    <Animated.View style={turned}>
      <NativeSymbol android="chevron-forward" size={12} color={native.tertiaryLabel} />
    </Animated.View>
  );
}
