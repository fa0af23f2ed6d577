import type { AppearancePreference } from '@wemblix/client/appearance';
import { Appearance } from 'react-native';

/** Sets the color scheme of native dialogs, menus and the keyboard. */
export const applyColorScheme = (preference: AppearancePreference): void =>
  Appearance.setColorScheme(preference === 'system' ? 'unspecified' : preference);
