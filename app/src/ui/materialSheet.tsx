import { BottomSheet } from '@expo/ui/community/bottom-sheet';
import { useEffect, useState } from 'react';
import { Keyboard, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';

import { useMobileTokens } from '../appearance/theme';
import type { NativeSheetProps } from './sheet';
import { SheetHandle } from './sheetHandle';

export function MaterialSheet({ label, expanded, onClose, children }: NativeSheetProps) {
  const tokens = useMobileTokens();
  const window = useWindowDimensions();
  const maxHeight = Math.max(0, 0.9 * window.height - useKeyboardHeight() - 48);
  return (
    <BottomSheet
      enableDynamicSizing
      enablePanDownToClose
      handleComponent={null}
      backgroundStyle={{ backgroundColor: tokens.card }}
      onClose={onClose}
    >
      <SheetHandle />
      <View accessibilityLabel={label} style={[{ maxHeight }, expanded && { height: maxHeight }]}>
        <ScrollView style={styles.content} nestedScrollEnabled keyboardShouldPersistTaps="handled">
          {children}
        </ScrollView>
      </View>
    </BottomSheet>
  );
}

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

const styles = StyleSheet.create({ content: { flexGrow: 0 } });
