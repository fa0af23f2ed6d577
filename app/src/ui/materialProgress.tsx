/*
 * Draws a progress bar as wide as its parent, with Compose's linear indicator in the theme's
 * colors.
 */
import { Host, LinearProgressIndicator } from '@expo/ui/jetpack-compose';
import { fillMaxWidth } from '@expo/ui/jetpack-compose/modifiers';
import { View } from 'react-native';

import { useTheme } from '../appearance/theme';

export function MaterialProgress({ value }: { value: number }) {
  const { appearance, tokens } = useTheme();
  // `value` is passed on unchanged as a fraction from 0 to 1. Screen readers skip the bar.
  return (
    <View aria-hidden pointerEvents="none" style={{ alignSelf: 'stretch' }}>
      <Host colorScheme={appearance} matchContents={{ vertical: true }} style={{ width: '100%' }}>
        <LinearProgressIndicator
          progress={value}
          color={tokens.primary}
          trackColor={tokens.secondary}
          modifiers={[fillMaxWidth()]}
        />
      </Host>
    </View>
  );
}
