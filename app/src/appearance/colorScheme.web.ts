import type { AppearancePreference } from '@wemblix/client/appearance';

/** Tells the page, so that the browser's own controls, scroll bars and dialogs follow the choice. */
export function applyColorScheme(preference: AppearancePreference): void {
  const { dataset, style } = document.documentElement;
  if (preference === 'system') delete dataset.theme;
  else dataset.theme = preference;
  style.colorScheme = preference === 'system' ? 'light dark' : preference;
  // Without a track of their own, which would stand out on code, tables and sheets.
  style.scrollbarColor = 'rgb(128 128 128 / 0.6) transparent';
}
