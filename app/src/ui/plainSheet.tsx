/*
 * Shows content in a panel that slides up from the bottom over a dimmed screen. One shared value,
 * `offset`, holds how far the panel is pushed down: the opening animation and the drag both write
 * it, and the animated style reads it. A drag on the handle, a press beside the panel and the back
 * button all end in `onClose`. The sheet has no open state of its own, so the parent closes it by
 * unmounting it.
 */
import { useEffect } from 'react';
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { Gesture, GestureDetector, GestureHandlerRootView } from 'react-native-gesture-handler';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { Animated } from './libraries';
import { Overlay } from './overlay';
import type { NativeSheetProps } from './sheet';
import { SheetHandle } from './sheetHandle';

/** Minimum drag distance and velocity that close a sheet. */
const CLOSING_DISTANCE = 80;
const CLOSING_SPEED = 800;

/** Sheet for browsers and builds without Material views. */
export function PlainSheet({ label, onClose, children }: NativeSheetProps) {
  const { t } = useI18n();
  const tokens = useMobileTokens();
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  // In a window 800 high the panel gets at most 656, which leaves a strip above it to press for
  // closing.
  const maxHeight = 0.82 * window.height;

  // The panel is never taller than `maxHeight`, so pushing it down by that much starts it fully
  // below the edge, whatever its content.
  const offset = useSharedValue(maxHeight);
  useEffect(() => offset.set(withTiming(0)), [offset]);
  const moved = useAnimatedStyle(() => ({ transform: [{ translateY: offset.get() }] }));
  // The callbacks run on the JavaScript thread because `onClose` is an ordinary function. Upward
  // drags are clamped to 0, so the panel can't be lifted off the bottom edge.
  const drag = Gesture.Pan()
    .runOnJS(true)
    .onUpdate(({ translationY }) => offset.set(Math.max(0, translationY)))
    .onEnd(({ translationY, velocityY }) => {
      // Either limit is enough: a slow drag of 90 closes, and so does a flick of 30 at speed 900.
      // A drag of 30 at speed 100 slides back to 0.
      if (translationY > CLOSING_DISTANCE || velocityY > CLOSING_SPEED) onClose();
      else offset.set(withTiming(0));
    });

  // The backdrop comes first so that the panel lies on top of it. `box-none` lets presses beside
  // the panel pass through the keyboard view to the backdrop.
  return (
    <Overlay onRequestClose={onClose}>
      <GestureHandlerRootView style={styles.fill}>
        <Pressable
          role="button"
          accessibilityLabel={t('Close')}
          tabIndex={-1}
          onPress={onClose}
          style={[StyleSheet.absoluteFill, { backgroundColor: tokens.overlay }]}
        />
        <KeyboardAvoidingView behavior="padding" pointerEvents="box-none" style={styles.bottom}>
          <Animated.View
            role="dialog"
            aria-label={label}
            style={[styles.panel, { backgroundColor: tokens.card, maxHeight }, moved]}
          >
            <GestureDetector gesture={drag}>
              <View style={styles.grip}>
                <SheetHandle />
              </View>
            </GestureDetector>
            <ScrollView
              style={styles.content}
              contentContainerStyle={{ paddingBottom: insets.bottom }}
              keyboardShouldPersistTaps="handled"
            >
              {children}
            </ScrollView>
          </Animated.View>
        </KeyboardAvoidingView>
      </GestureHandlerRootView>
    </Overlay>
  );
}

/**
 * `content` doesn't grow but may shrink: a short sheet is only as high as its content, and a long
 * one scrolls once the panel reaches its maximum height.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  bottom: { flex: 1, justifyContent: 'flex-end', alignItems: 'center' },
  panel: {
    width: '100%',
    maxWidth: 640,
    borderTopLeftRadius: 22,
    borderTopRightRadius: 22,
    overflow: 'hidden',
  },
  grip: { cursor: 'pointer' },
  content: { flexGrow: 0, flexShrink: 1 },
});
