/*
 * Draws a square tile that shows a logo, and switches to a letter when there is no logo or its
 * image reports an error. The tile is hidden from screen readers, so the name has to be readable
 * in the row around it.
 */
import { fontWeight } from '@wemblix/client/appearance';
import { Image } from 'expo-image';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useTheme } from '../appearance/theme';

interface ConnectorIconProps {
  name: string;
  /** URL of an image in any format. */
  logo?: string | null;
  size?: number;
}

/** Logo of an external app, or the first letter of its name if the logo can't be loaded. */
export function ConnectorIcon({ name, logo, size = 36 }: ConnectorIconProps) {
  const { native } = useTheme();
  // Holds the URL that failed last instead of a flag, so a different `logo` gets its own attempt
  // without a reset.
  const [failed, setFailed] = useState<string>();
  // Destructuring takes a whole code point, so an emoji isn't cut in half. A blank name has none
  // and gives "?".
  const [letter = '?'] = name.trim();
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={[styles.frame, { width: size, height: size, backgroundColor: native.fillPressed }]}
    >
      {logo && logo !== failed ? (
        <Image
          source={logo}
          contentFit="contain"
          onError={() => setFailed(logo)}
          style={{ width: size - 8, height: size - 8 }}
        />
      ) : (
        <Text style={[styles.letter, { color: native.label }]}>{letter.toUpperCase()}</Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { borderRadius: 10, alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  letter: { fontSize: 16, fontWeight: fontWeight.semibold },
});
