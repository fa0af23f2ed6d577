/*
 * Lists the UI locales as rows and switches to the one that is pressed. A choice first changes the
 * locale in the app, and only if that succeeds does it go on to inform the server and resume
 * notifications. `useBusyAction` supplies both the flag that disables the rows meanwhile and the
 * error shown on the group.
 */
import {
  getActiveUiLocale,
  reportUiLocale,
  UI_LOCALE_LABELS,
  UI_LOCALES,
  type UiLocale,
} from '@wemblix/i18n';

import { setUiLocale, useI18n } from '../appearance/language';
import { rpc } from '../server/procedureCall';
import { resumeNotifications } from '../session/spaceSelection';
import { SettingsPage } from '../settings/settingsPage';
import { useBusyAction } from '../ui/busyAction';
import { Checkmark, SettingsGroup, SettingsRow } from '../ui/settingsRows';

/** Updates the language on the server and of native notifications. Errors are ignored. */
async function reportLanguage() {
  const send = (locale: UiLocale) => rpc('preferences/update', { locale });
  // Not awaited, so a slow server doesn't delay the notifications or keep the rows busy.
  reportUiLocale(getActiveUiLocale, send).catch(() => {});
  await resumeNotifications();
}

export function Language() {
  const { locale: current, t } = useI18n();
  const { busy, error, setError, run } = useBusyAction();

  const choose = (locale: UiLocale) =>
    run(async () => {
      try {
        await setUiLocale(locale);
      } catch {
        // Returns before `reportLanguage`, so a locale that could not be set is not reported
        // either.
        return setError(t('Could not change language'));
      }
      await reportLanguage();
    });
  return (
    <SettingsPage>
      <SettingsGroup accessibilityLabel={t('Language')} error={error}>
        {UI_LOCALES.map((locale) => (
          <SettingsRow
            key={locale}
            title={UI_LOCALE_LABELS[locale]}
            accessibilityLabel={UI_LOCALE_LABELS[locale]}
            aria-selected={locale === current}
            mark={locale === current && <Checkmark />}
            disabled={busy}
            dimmed={busy}
            onPress={() => {
              if (locale !== current) void choose(locale);
            }}
          />
        ))}
      </SettingsGroup>
    </SettingsPage>
  );
}
