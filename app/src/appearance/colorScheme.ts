import type { AppearancePreference } from '@wemblix/client/appearance';
import { Appearance } from 'react-native';

/** Tells the system, so that its own dialogs, menus and keyboard follow the choice too. */
export const applyColorScheme = (preference: AppearancePreference): void =>
  Appearance.setColorScheme(preference === 'system' ? 'unspecified' : preference);
