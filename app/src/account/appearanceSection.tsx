/*
 * Lets the user choose between the system, light and dark appearance, with the preference kept in
 * the theme module instead of here.
 */
import type { AppearancePreference } from '@wemblix/client/appearance';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { setAppearancePreference, useAppearancePreference } from '../appearance/theme';
import { NativeSegmentedControl } from '../ui/segmentedControl';
import { SettingsLabel } from '../ui/settingsRows';

export function AppearanceSection() {
  const { t } = useI18n();
  // Built on each render so that the labels follow the current language.
  const options: { value: AppearancePreference; label: string }[] = [
    { value: 'system', label: t('System') },
    { value: 'light', label: t('Light') },
    { value: 'dark', label: t('Dark') },
  ];
  // The preference hook is called within this JSX, so it has to stay unconditional like any other
  // hook.
  return (
    <View style={{ gap: 7 }}>
      <SettingsLabel>{t('Appearance')}</SettingsLabel>
      <NativeSegmentedControl
        accessibilityLabel={t('Appearance')}
        value={useAppearancePreference()}
        options={options}
        onChange={setAppearancePreference}
      />
    </View>
  );
}
