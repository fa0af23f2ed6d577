/*
 * Shows content in a bottom sheet that is as high as its content needs, up to a limit, beyond
 * which the content scrolls. The limit shrinks while the keyboard is open. Content can close the
 * sheet through `SlideDownContext`, which calls the sheet's own `close`, and `onClose` is passed
 * to the sheet for when it has closed.
 */
import { BottomSheet, type BottomSheetMethods } from '@expo/ui/community/bottom-sheet';
import { useEffect, useRef, useState } from 'react';
import { Keyboard, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';

import { useMobileTokens } from '../appearance/theme';
import type { NativeSheetProps } from './sheet';
import { SlideDownContext } from './sheetClosing';
import { SheetHandle } from './sheetHandle';

/** Android's maximum width of a sheet: wider content would be cut off on both sides. */
const MAX_WIDTH = 640;

export function MaterialSheet({ label, onClose, children }: NativeSheetProps) {
  const tokens = useMobileTokens();
  const window = useWindowDimensions();
  const sheet = useRef<BottomSheetMethods>(null);
  const width = Math.min(window.width, MAX_WIDTH);
  // With a window height of 800, content gets up to 672, or 372 above a keyboard of 300. In a low
  // window the result could be negative, hence the 0.
  const maxHeight = Math.max(0, 0.9 * window.height - useKeyboardHeight() - 48);
  return (
    <BottomSheet
      ref={sheet}
      enableDynamicSizing
      enablePanDownToClose
      handleComponent={null}
      backgroundStyle={{ backgroundColor: tokens.card }}
      onClose={onClose}
    >
      <SlideDownContext value={() => sheet.current?.close()}>
        <View style={[styles.sheet, { width }]}>
          <SheetHandle />
          <View accessibilityLabel={label} style={{ maxHeight }}>
            <ScrollView
              style={styles.content}
              nestedScrollEnabled
              keyboardShouldPersistTaps="handled"
            >
              {children}
            </ScrollView>
          </View>
        </View>
      </SlideDownContext>
    </BottomSheet>
  );
}

/**
 * Height of the open keyboard, or 0. It is learned from events, so a keyboard that was already
 * open on mount counts as 0 until the next event.
 */
function useKeyboardHeight(): number {
  const [height, setHeight] = useState(0);
  useEffect(() => {
    const shown = Keyboard.addListener('keyboardDidShow', (event) =>
      setHeight(event.endCoordinates.height),
    );
    const hidden = Keyboard.addListener('keyboardDidHide', () => setHeight(0));
    return () => {
      shown.remove();
      hidden.remove();
    };
  }, []);
  return height;
}

/**
 * Without `flexGrow: 0`, the scroll view could grow beyond short content.
 */
const styles = StyleSheet.create({
  sheet: { alignSelf: 'center' },
  content: { flexGrow: 0 },
});
