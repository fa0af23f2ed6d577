/*
 * Nests a stack for the settings inside one screen of the root stack. Each settings screen gets
 * its own error boundary, so a failure leaves the others usable. Titles and page colors are looked
 * up by route name, and the first screen draws its own back button, because the nested stack has
 * nothing beneath it to return to.
 */
import { Stack, useNavigation } from 'expo-router';
import { HeaderBackButton } from 'expo-router/react-navigation';
import { useEffect } from 'react';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { settingsScreens } from '../settings/settingsScreens';
import {
  closeSettingsSheet,
  registerSettingsSheet,
  settingsSheetCloser,
} from '../settings/settingsSheet';
import { ScreenContent } from '../ui/screenContent';
import { AppErrorBoundary } from './errorBoundary';

/** The settings: one screen of the root stack with a nested stack. */
export function SettingsLayout() {
  const { t } = useI18n();
  const { native, tokens } = useTheme();
  // Called outside the nested stack, so this is the navigation of the settings as a whole and not
  // that of a single settings screen.
  const entry = useNavigation();
  useEffect(() => registerSettingsSheet(settingsSheetCloser(entry as never)), [entry]);
  return (
    <Stack
      screenLayout={({ children }) => (
        <AppErrorBoundary>
          <ScreenContent>{children}</ScreenContent>
        </AppErrorBoundary>
      )}
      screenOptions={({ route, navigation }) => {
        // `Object` turns missing params into `{}`. A route without an entry has no title and gets
        // the plain page color.
        const { title, grouped } = settingsScreens(t, Object(route.params))[route.name] ?? {};
        // Keys are unique per stack entry, while the same route name could occur twice.
        const isFirst = navigation.getState().routes[0]?.key === route.key;
        return {
          title,
          headerStyle: { backgroundColor: tokens.background },
          headerTintColor: tokens.foreground,
          headerShadowVisible: false,
          headerBackButtonDisplayMode: 'minimal',
          headerBackButtonMenuEnabled: false,
          contentStyle: { backgroundColor: grouped ? native.groupedPage : native.page },
          headerBackVisible: !isFirst,
          headerLeft: isFirst
            ? ({ tintColor }) => (
                <HeaderBackButton
                  displayMode="minimal"
                  tintColor={tintColor}
                  accessibilityLabel={t('Back')}
                  onPress={() => {
                    // A second tap would close the screen below.
                    if (!navigation.isFocused()) return;
                    // Both calls also consider the parent stack, so on the first screen `goBack`
                    // leaves the settings. The other branch is for settings with nothing beneath
                    // them.
                    if (navigation.canGoBack()) navigation.goBack();
                    else closeSettingsSheet();
                  }}
                />
              )
            : undefined,
        };
      }}
    />
  );
}
