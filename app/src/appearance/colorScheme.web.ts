import type { AppearancePreference } from '@wemblix/client/appearance';

/** Sets the color scheme of the browser's own controls, scrollbars and dialogs. */
export function applyColorScheme(preference: AppearancePreference): void {
  const { dataset, style } = document.documentElement;
  if (preference === 'system') delete dataset.theme;
  else dataset.theme = preference;
  style.colorScheme = preference === 'system' ? 'light dark' : preference;
  // A transparent track: the default one stands out on code, tables and sheets.
  style.scrollbarColor = 'rgb(128 128 128 / 0.6) transparent';
}
