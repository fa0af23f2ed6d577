import { clampedPan, type ImageSize, shouldDismissImage } from '@wemblix/client/artifacts';
import { useEffect } from 'react';
import { Gesture } from 'react-native-gesture-handler';
import {
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';

const MIN_SCALE = 1;
const MAX_SCALE = 5;
const DOUBLE_TAP_SCALE = 2.5;
/** Released below this scale, the picture returns to its original size. */
const SNAP_BACK_SCALE = 1.02;
/** Width of the area for the system's back gesture. */
const LEFT_EDGE = 24;
const PAN_START = 10;
/** Horizontal swipes are left to the surrounding screen. */
const SIDEWAYS_START = 16;
const SPRING = { damping: 20, stiffness: 200 };

export interface ImageZoom {
  /** The size of the picture without zoom. */
  displayed: ImageSize;
  box: ImageSize;
  /** Vertical distance of a drag that may close the viewer. The backdrop fades with it. */
  dismissY: SharedValue<number>;
  onClose: () => void;
}

/** Pinch or double tap to zoom, drag to pan or close, single tap to close. */
export function useImageZoom({ displayed, box, dismissY, onClose }: ImageZoom) {
  const scale = useSharedValue(1);
  const x = useSharedValue(0);
  const y = useSharedValue(0);
  /** Scale after the last gesture. */
  const savedScale = useSharedValue(1);
  /** How far the current drag has already moved the picture. */
  const draggedX = useSharedValue(0);
  const draggedY = useSharedValue(0);
  const startX = useSharedValue(0);
  const startY = useSharedValue(0);
  /** True if the current drag may close the viewer. */
  const dismissible = useSharedValue(false);
  const closing = useSharedValue(false);

  const isAtRest = () => {
    'worklet';
    return savedScale.get() === 1 && scale.get() <= 1;
  };
  const restoreBackdrop = () => {
    'worklet';
    dismissY.set(withSpring(0, SPRING));
  };
  const resetToRest = () => {
    'worklet';
    scale.set(withTiming(1));
    x.set(withTiming(0));
    y.set(withTiming(0));
    savedScale.set(1);
    restoreBackdrop();
  };
  const clampPan = (nextX: number, nextY: number) => {
    'worklet';
    x.set(clampedPan(nextX, displayed.width * scale.get(), box.width));
    y.set(clampedPan(nextY, displayed.height * scale.get(), box.height));
  };
  const close = () => {
    'worklet';
    if (closing.get()) return;
    closing.set(true);
    scheduleOnRN(onClose);
  };

  const { width, height } = box;
  // biome-ignore lint/correctness/useExhaustiveDependencies: resets the zoom when the box is resized.
  useEffect(() => {
    dismissible.set(false);
    resetToRest();
  }, [width, height]);

  const pinch = Gesture.Pinch()
    .onStart(() => {
      dismissible.set(false);
      dismissY.set(0);
    })
    .onUpdate((event) => {
      scale.set(Math.min(MAX_SCALE, Math.max(MIN_SCALE, savedScale.get() * event.scale)));
      clampPan(x.get(), y.get());
    })
    .onEnd(() => {
      if (scale.get() <= SNAP_BACK_SCALE) return resetToRest();
      savedScale.set(scale.get());
    });

  const pan = Gesture.Pan()
    .maxPointers(2)
    // Otherwise, Android follows one of the fingers, and pinching moves the picture.
    .averageTouches(true)
    .manualActivation(true)
    .onTouchesDown(({ allTouches, numberOfTouches }, manager) => {
      const finger = allTouches[0];
      if (numberOfTouches !== 1 || !finger) {
        dismissible.set(false);
        dismissY.set(0);
        return;
      }
      startX.set(finger.absoluteX);
      startY.set(finger.absoluteY);
      dismissible.set(isAtRest());
      if (finger.absoluteX < LEFT_EDGE) manager.fail();
    })
    .onTouchesMove(({ allTouches }, manager) => {
      const finger = allTouches[0];
      if (!finger) return;
      const across = Math.abs(finger.absoluteX - startX.get());
      const along = Math.abs(finger.absoluteY - startY.get());
      if (savedScale.get() > 1) {
        if (Math.max(across, along) > PAN_START) manager.activate();
      } else if (dismissible.get()) {
        if (across > SIDEWAYS_START && across > along) manager.fail();
        else if (along > PAN_START && along > across) manager.activate();
      }
    })
    // A pinch before this drag counts as translation.
    .onStart(({ translationX, translationY }) => {
      draggedX.set(translationX);
      draggedY.set(translationY);
    })
    .onUpdate(({ translationX, translationY }) => {
      if (dismissible.get() && isAtRest()) dismissY.set(translationY);
      else if (savedScale.get() > 1)
        clampPan(x.get() + translationX - draggedX.get(), y.get() + translationY - draggedY.get());
      draggedX.set(translationX);
      draggedY.set(translationY);
    })
    .onEnd(({ translationY, velocityY }, hasSucceeded) => {
      const isDismissed = shouldDismissImage(translationY, velocityY);
      if (hasSucceeded && dismissible.get() && isAtRest() && isDismissed) close();
    })
    .onFinalize(() => {
      dismissible.set(false);
      if (!closing.get()) restoreBackdrop();
    });

  const doubleTap = Gesture.Tap()
    .numberOfTaps(2)
    .onEnd((_, hasSucceeded) => {
      if (!hasSucceeded) return;
      const next = savedScale.get() > 1 ? 1 : DOUBLE_TAP_SCALE;
      resetToRest();
      scale.set(withTiming(next));
      savedScale.set(next);
    });
  const singleTap = Gesture.Tap()
    // Without a limit, any quick swipe counts as a tap.
    .maxDistance(SIDEWAYS_START)
    .onEnd((_, hasSucceeded) => {
      if (hasSucceeded && savedScale.get() <= 1) close();
    });

  return {
    gesture: Gesture.Race(
      Gesture.Exclusive(doubleTap, singleTap),
      Gesture.Simultaneous(pinch, pan),
    ),
    style: useAnimatedStyle(() => ({
      transform: [
        { translateX: x.get() },
        { translateY: y.get() + dismissY.get() },
        { scale: scale.get() },
      ],
    })),
  };
}
