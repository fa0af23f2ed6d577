import { type ComponentProps, useContext } from 'react';
import { type ColorValue, Image, StyleSheet, View } from 'react-native';

import { FirstPictureContext } from '../appearance/firstPicture';
import { useMobileTokens, useTheme } from '../appearance/theme';
import { Ionicons } from './libraries';

export type SymbolName = ComponentProps<typeof Ionicons>['name'];

export interface NativeSymbolProps {
  /** Name of the glyph in the icon font. */
  android: SymbolName;
  size?: number;
  color?: ColorValue;
}

/** A decorative icon. The surrounding control needs a label. */
export function NativeSymbol({ android, size = 18, color }: NativeSymbolProps) {
  const tokens = useMobileTokens();
  if (useContext(FirstPictureContext)) return <View style={{ width: size, height: size }} />;
  return <Ionicons name={android} size={size} color={color ?? tokens.foreground} aria-hidden />;
}

const MARK_SIZE = 56;
/** The part of the app icon (1024 × 1024) that contains the logo. */
const MARK_IN_ICON = { left: 369, top: 366, size: 286, image: 1024 };
const scale = MARK_SIZE / MARK_IN_ICON.size;

/** The app's logo in the text color. */
export function AppMark() {
  const { native } = useTheme();
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.mark}>
      <Image
        source={require('../../assets/monochrome-icon.png')}
        style={[styles.icon, { tintColor: native.label }]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  mark: {
    width: MARK_SIZE,
    height: MARK_SIZE,
    borderRadius: MARK_SIZE / 2,
    alignSelf: 'center',
    overflow: 'hidden',
  },
  icon: {
    position: 'absolute',
    width: MARK_IN_ICON.image * scale,
    height: MARK_IN_ICON.image * scale,
    left: -MARK_IN_ICON.left * scale,
    top: -MARK_IN_ICON.top * scale,
  },
});
