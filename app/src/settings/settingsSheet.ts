import { t } from '@wemblix/i18n';
import type { Href, ImperativeRouter } from 'expo-router';

import { settingsScreens } from './settingsScreens';

// The settings are a single entry of the root stack, with a nested stack. To open a screen outside
// of them, close them first; that does nothing if they aren't focused.

type Closer = () => void;
/** More than one if a chat on top of the settings has opened them again. */
const closers = new Set<Closer>();

/** Registers how to close the mounted settings. Returns the function that unregisters it. */
export function registerSettingsSheet(close: Closer): () => void {
  closers.add(close);
  return () => void closers.delete(close);
}

interface SettingsNavigation {
  isFocused(): boolean;
  canGoBack(): boolean;
  goBack(): void;
  replace(route: string): void;
}

/**
 * Closes all settings screens at once by removing their entry from the root stack. Settings beneath
 * another screen stay open: going back would close that screen.
 */
export const settingsSheetCloser =
  (navigation: SettingsNavigation): Closer =>
  () => {
    if (!navigation.isFocused()) return;
    if (navigation.canGoBack()) navigation.goBack();
    // A link has opened the app directly in the settings.
    else navigation.replace('index');
  };

export function closeSettingsSheet(): void {
  for (const close of closers) close();
}

/** Use `navigate`: `push` would open a screen twice after a double tap. */
type Opener = Pick<ImperativeRouter, 'navigate'>;

export function openFromSettingsSheet(router: Opener, destination: Href): void {
  closeSettingsSheet();
  router.navigate(destination);
}

/** These belong to the screen that opens them. */
const PICKERS: readonly string[] = ['model-picker', 'model-connection'];

/** Returns a link without its scheme. */
export const linkPath = (link: string): `/${string}` =>
  `/${link.replace(/^[a-z][a-z\d+.-]*:\/\//i, '').replace(/^\/+/, '')}`;

/** Returns the first path segment of a link. */
export const linkScreen = (link: string): string => linkPath(link).split(/[/?#]/, 2)[1] ?? '';

export function isSettingsLink(link: string): boolean {
  const screen = linkScreen(link);
  return Object.hasOwn(settingsScreens(t, {}), screen) && !PICKERS.includes(screen);
}

/** Opens a screen from the settings, closing them first unless the screen belongs to them. */
export function openSettingsLink(router: Opener, destination: `/${string}`): void {
  if (isSettingsLink(destination)) router.navigate(destination);
  else openFromSettingsSheet(router, destination);
}
