import type { Appearance } from '@wemblix/client/appearance';
import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import {
  type GestureResponderEvent,
  I18nManager,
  type LayoutChangeEvent,
  ScrollView,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';

import { onGradient } from '../appearance/gradient';
import { MarkdownLongPressContext, MarkdownRendererContext } from './markdownContexts';

const LONG_PRESS_MS = 500;
/** Movement in pixels after which a touch is a scroll, not a long press. */
const LONG_PRESS_SLOP = 5;

interface SidewaysScrollViewProps {
  /** Width of the content; measured if not given. */
  contentWidth?: number;
  onViewportWidth?: (width: number) => void;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Scrolls horizontally if its content is wider than the screen. */
export function SidewaysScrollView(props: SidewaysScrollViewProps) {
  const { contentWidth, onViewportWidth, style, children } = props;
  const [viewport, setViewport] = useState(0);
  const [measured, setMeasured] = useState(0);
  const { colorScheme } = useContext(MarkdownRendererContext);
  const [isAtEnd, setAtEnd] = useState(false);
  const width = contentWidth ?? measured;
  const scrolls = viewport > 0 && width > viewport;
  const longPress = useLongPress(scrolls);

  const measure = ({ nativeEvent }: LayoutChangeEvent) => {
    const room = Math.round(nativeEvent.layout.width);
    setViewport(room);
    onViewportWidth?.(room);
  };
  return (
    <View style={[styles.viewport, style]} onLayout={measure}>
      <ScrollView
        horizontal
        nestedScrollEnabled
        directionalLockEnabled
        scrollEnabled={scrolls}
        showsHorizontalScrollIndicator={scrolls}
        // The surrounding list has its own rule, which doesn't apply to this scroll view.
        keyboardShouldPersistTaps="always"
        contentContainerStyle={contentWidth === undefined && styles.filling}
        onContentSizeChange={(size) => setMeasured(Math.round(size))}
        // With more than 16, Android omits the last event.
        scrollEventThrottle={16}
        onScroll={({ nativeEvent: { contentOffset } }) =>
          setAtEnd(Math.abs(contentOffset.x) + viewport >= width - 1)
        }
      >
        <View
          {...longPress}
          style={
            contentWidth === undefined ? styles.filling : { width: contentWidth, flexShrink: 0 }
          }
        >
          {children}
        </View>
      </ScrollView>
      {scrolls && !isAtEnd && <View style={[styles.more, moreShade(colorScheme)]} />}
    </View>
  );
}

/**
 * Scroll views capture touches from the surrounding message, so this reports long presses to it.
 */
function useLongPress(scrolls: boolean) {
  const onLongPress = useContext(MarkdownLongPressContext);
  const touch = useRef({
    x: 0,
    y: 0,
    timer: undefined as ReturnType<typeof setTimeout> | undefined,
  });
  const cancel = () => clearTimeout(touch.current.timer);
  useEffect(() => () => clearTimeout(touch.current.timer), []);
  if (!scrolls || !onLongPress) return undefined;
  return {
    onStartShouldSetResponder: () => true,
    onResponderGrant(event: GestureResponderEvent) {
      cancel();
      const { pageX: x, pageY: y } = event.nativeEvent;
      touch.current = { x, y, timer: setTimeout(() => onLongPress(event), LONG_PRESS_MS) };
    },
    onResponderMove({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) {
      const { x, y } = touch.current;
      if (Math.max(Math.abs(pageX - x), Math.abs(pageY - y)) > LONG_PRESS_SLOP) cancel();
    },
    onResponderRelease: cancel,
    onResponderTerminate: cancel,
    onResponderTerminationRequest: () => true,
  };
}

/** A shadow at the edge while there is more content to scroll to. */
function moreShade(colorScheme: Appearance) {
  const dark = colorScheme === 'dark' ? 0.35 : 0.09;
  const end = I18nManager.isRTL ? 'left' : 'right';
  return onGradient(`linear-gradient(to ${end}, transparent, rgba(0, 0, 0, ${dark}))`);
}

const styles = StyleSheet.create({
  more: { position: 'absolute', top: 0, bottom: 0, end: 0, width: 20, pointerEvents: 'none' },
  viewport: { flexDirection: 'row', flexShrink: 1, minWidth: 0, maxWidth: '100%' },
  filling: { flexGrow: 1 },
});
