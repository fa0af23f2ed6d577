import { LOGO_AVATAR_CLOCK_SPAN_MS } from '@wemblix/client/avatars';
import { useEffect } from 'react';
import { type SharedValue, useFrameCallback, useSharedValue } from 'react-native-reanimated';

/**
 * A mascot's own time in milliseconds. It passes only while it runs, in steps of about `stepMs`. All
 * mascots step at the same frames, which leaves those between them free for other work.
 */
export function useLogoAvatarClock(running: boolean, stepMs = 0): SharedValue<number> {
  const clock = useSharedValue(0);
  const passed = useSharedValue(0);
  const ticker = useFrameCallback(({ timestamp, timeSincePreviousFrame }) => {
    const sinceLast = timeSincePreviousFrame ?? 0;
    passed.value = (passed.value + sinceLast) % LOGO_AVATAR_CLOCK_SPAN_MS;
    const isStep =
      !stepMs || Math.floor(timestamp / stepMs) !== Math.floor((timestamp - sinceLast) / stepMs);
    if (isStep) clock.value = passed.value;
  }, false);
  useEffect(() => ticker.setActive(running), [ticker, running]);
  return clock;
}
