/*
 * Shows a row of bars that swell in a wave during a call. `Waveform` turns the phase into a rise
 * time, and each `Bar` runs its own endless animation with it. Without a rise time, the bars rest
 * at their lowest height.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  cancelAnimation,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withRepeat,
  withTiming,
} from 'react-native-reanimated';

import { useMobileTokens } from '../appearance/theme';
import { useReducedMotion } from '../avatars/reducedMotion';
import { Animated } from '../ui/libraries';
import type { CallSessionSnapshot } from './callStore';

const HEIGHTS = [9, 15, 21, 15, 9];
/**
 * The bars start after 0, 90, 180, 270 and 360 ms, so the wave runs along the row.
 */
const STAGGER_MS = 90;
/**
 * A share of the full height: the middle bar shrinks from 21 to 7.35.
 */
const LOWEST = 0.35;

/** Moves fast while the bot speaks and slowly while it listens. */
export function Waveform({ phase }: { phase: CallSessionSnapshot['phase'] }) {
  const isStill = useReducedMotion() || phase === 'thinking';
  const riseMs = isStill ? undefined : phase === 'speaking' ? 300 : 600;
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.bars}>
      {HEIGHTS.map((height, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the bars are constant
        <Bar key={index} height={height} delayMs={index * STAGGER_MS} riseMs={riseMs} />
      ))}
    </View>
  );
}

function Bar({ height, delayMs, riseMs }: { height: number; delayMs: number; riseMs?: number }) {
  const { foreground, mutedForeground } = useMobileTokens();
  const scale = useSharedValue(LOWEST);
  useEffect(() => {
    // All bars restart from the same height, so that their offsets stay even after a phase change.
    scale.value = LOWEST;
    if (!riseMs) return;
    // Rises and falls without end. The delay is outside the repeat, so it applies only once.
    scale.value = withDelay(delayMs, withRepeat(withTiming(1, { duration: riseMs }), -1, true));
    return () => cancelAnimation(scale);
  }, [scale, delayMs, riseMs]);
  const scaled = useAnimatedStyle(() => ({ transform: [{ scaleY: scale.value }] }));
  const backgroundColor = riseMs ? foreground : mutedForeground;
  return <Animated.View style={[styles.bar, { height, backgroundColor }, scaled]} />;
}

const styles = StyleSheet.create({
  bars: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 3 },
  bar: { width: 3, borderRadius: 2 },
});
