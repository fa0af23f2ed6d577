import { t } from '@wemblix/i18n';
import type { Href, ImperativeRouter } from 'expo-router';

import { settingsScreens } from './settingsScreens';

// The settings are one entry of the app's stack, with a stack of their own inside. Whoever opens a
// screen that does not belong to them closes them first, without knowing whether they are open.

type Closer = () => void;
/** The newest last: a chat that lies over the settings may have opened them once more. */
let closers: readonly Closer[] = [];

/** Says how the settings on screen are closed, until the returned function is called. */
export function registerSettingsSheet(close: Closer): () => void {
  closers = [...closers, close];
  return () => {
    closers = closers.filter((each) => each !== close);
  };
}

interface SettingsNavigation {
  canGoBack(): boolean;
  goBack(): void;
  replace(route: string): void;
}

/** Closes the settings by the navigation of their own entry: all of them at once. */
export const settingsSheetCloser =
  (navigation: SettingsNavigation): Closer =>
  () => {
    if (navigation.canGoBack()) navigation.goBack();
    // A link had opened the app in its settings.
    else navigation.replace('index');
  };

export const closeSettingsSheet = (): void => closers.at(-1)?.();

/** How a screen is opened: a second tap, before it is there, must not open it once more. */
type Opener = Pick<ImperativeRouter, 'navigate'>;

export function openFromSettingsSheet(router: Opener, destination: Href): void {
  closeSettingsSheet();
  router.navigate(destination);
}

/** They belong to the screen that opens them. */
const PICKERS: readonly string[] = ['model-picker', 'model-connection'];

/** The screen that a link leads to: its first word. */
export const linkScreen = (link: string): string =>
  link
    .replace(/^[a-z][a-z\d+.-]*:\/\//i, '')
    .replace(/^\/+/, '')
    .split(/[/?#]/, 1)[0] ?? '';

export function isSettingsLink(link: string): boolean {
  const screen = linkScreen(link);
  return Object.hasOwn(settingsScreens(t, {}), screen) && !PICKERS.includes(screen);
}

/** Goes on to another screen from one of the settings: within them where it belongs to them. */
export function openSettingsLink(router: Opener, destination: `/${string}`): void {
  if (isSettingsLink(destination)) router.navigate(destination);
  else openFromSettingsSheet(router, destination);
}
