/*
 * Draws a symbol centered in a rounded square, with proportions derived from a single size: at the
 * default of 36, the corner radius is 9 and the symbol measures 18.
 */
import { View } from 'react-native';

import { useTheme } from '../appearance/theme';
import { NativeSymbol, type SymbolName } from '../ui/symbol';

/** Icon of an item's kind. */
export function KindTile({ android, size = 36 }: { android: SymbolName; size?: number }) {
  const { native } = useTheme();
  return (
    <View
      style={{
        width: size,
        height: size,
        borderRadius: size / 4,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor: native.fillPressed,
      }}
    >
      <NativeSymbol android={android} size={size / 2} color={native.label} />
    </View>
  );
}
