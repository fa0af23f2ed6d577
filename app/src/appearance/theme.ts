/*
 * Determines whether the app is light or dark from the stored preference and the system's
 * appearance, and provides the matching colors and styles. Changes of either source reach
 * components through one shared set of listeners; each component then compares the resulting
 * appearance and rerenders only if it differs. Themes and styles are kept per appearance, so their
 * identity is stable between renders. The stored preference has to be loaded at startup, before
 * its cached value can reflect an earlier choice.
 */
import {
  type Appearance,
  type AppearancePreference,
  normalizeAppearancePreference,
  resolveAppearance,
  type Tokens,
  tokensForAppearance,
  translucentColor,
  UI_APPEARANCE_STORAGE_KEY,
} from '@wemblix/client/appearance';
import { useSyncExternalStore } from 'react';
import { type ColorSchemeName, Appearance as System } from 'react-native';

import { createStoredPreference } from '../platform/storedPreference';
import { applyColorScheme } from './colorScheme';

/** Colors named for their role in lists and forms. */
interface NativeColors {
  page: string;
  fill: string;
  quietFill: string;
  fillPressed: string;
  separator: string;
  label: string;
  secondaryLabel: string;
  tertiaryLabel: string;
  systemTertiaryLabel: string;
  /** The page behind grouped cells, and the cells themselves. */
  groupedPage: string;
  groupedCell: string;
}

/**
 * Everything that a style factory can depend on. Styles are cached by `appearance` alone, so the
 * other fields must follow from it.
 */
export interface Theme {
  appearance: Appearance;
  tokens: Tokens;
  native: NativeColors;
}

function themeFor(appearance: Appearance): Theme {
  const tokens = tokensForAppearance(appearance);
  return {
    appearance,
    tokens,
    native: {
      page: tokens.background,
      fill: tokens.muted,
      quietFill: tokens.muted,
      fillPressed: tokens.accent,
      separator: tokens.border,
      label: tokens.foreground,
      secondaryLabel: tokens.mutedForeground,
      tertiaryLabel: tokens.faintForeground,
      systemTertiaryLabel: translucentColor(tokens.mutedForeground, 0.3),
      groupedPage: tokens.background,
      groupedCell: tokens.card,
    },
  };
}

/**
 * Both themes are built once, so `useTheme` returns the same object until the appearance changes.
 */
const themes: Record<Appearance, Theme> = { light: themeFor('light'), dark: themeFor('dark') };

const preference = createStoredPreference<AppearancePreference>({
  name: UI_APPEARANCE_STORAGE_KEY,
  read: normalizeAppearancePreference,
  write: (chosen) => chosen,
});

export const getCachedAppearancePreference = preference.getSnapshot;

/** Loads and applies the stored preference. Never rejects. */
export async function loadAppearancePreference(): Promise<AppearancePreference> {
  const chosen = await preference.load();
  applyColorScheme(chosen);
  return chosen;
}

/**
 * Applies the choice at once and doesn't wait for it to be stored.
 */
export function setAppearancePreference(chosen: AppearancePreference): AppearancePreference {
  applyColorScheme(chosen);
  void preference.save(chosen);
  return chosen;
}

/**
 * Defaults are evaluated at each call, so a call without arguments gives the present state. Any
 * system value but `light`, such as null or `unspecified`, counts as dark.
 */
export const resolveMobileAppearance = (
  chosen: AppearancePreference = getCachedAppearancePreference(),
  system: ColorSchemeName | null | undefined = System.getColorScheme(),
): Appearance => resolveAppearance(chosen, system === 'light' ? 'light' : 'dark');

const listeners = new Set<() => void>();
/**
 * Ends the subscriptions to both sources; set anew whenever the first listener arrives.
 */
let unsubscribeAll = () => {};

/** Notifies the listener when the user's preference or the system's appearance changes. */
export function subscribeAppearance(listener: () => void): () => void {
  // Nearly every component subscribes. A single system listener avoids that browsers get slower
  // with each one added.
  if (!listeners.size) unsubscribeAll = subscribeToChanges();
  // A set holds a function once, so each subscriber needs a function of its own.
  listeners.add(listener);
  return () => {
    // `delete` is false on a repeated call, which therefore can't end the subscriptions of others.
    if (listeners.delete(listener) && !listeners.size) unsubscribeAll();
  };
}

function subscribeToChanges(): () => void {
  const notify = () => {
    // The copy keeps the round finite: a listener that removes and adds itself again would
    // otherwise be visited again.
    for (const listener of [...listeners]) listener();
  };
  const unsubscribe = preference.subscribe(notify);
  const system = System.addChangeListener(notify);
  return () => {
    unsubscribe();
    system.remove();
  };
}

/**
 * Follows the preference alone, so a change of the system doesn't rerender its users.
 */
export const useAppearancePreference = (): AppearancePreference =>
  useSyncExternalStore(preference.subscribe, getCachedAppearancePreference);

/**
 * The snapshot is a string: with dark chosen, a system that turns light notifies components but
 * doesn't rerender them.
 */
export const useResolvedAppearance = (): Appearance =>
  useSyncExternalStore(subscribeAppearance, currentAppearance);

const currentAppearance = () => resolveMobileAppearance();

export const useTheme = (): Theme => themes[useResolvedAppearance()];

export const useMobileTokens = (): Tokens => useTheme().tokens;

type StyleFactory<Styles> = (theme: Theme) => Styles;

/**
 * One map per appearance, as the same factory gives different styles in each. Weak keys let the
 * styles go together with their factory.
 */
const builtStyles: Record<Appearance, WeakMap<StyleFactory<unknown>, unknown>> = {
  light: new WeakMap(),
  dark: new WeakMap(),
};

/**
 * Returns themed styles. They are created once per appearance, so `create` must be defined outside
 * of the component.
 */
export const useThemedStyles = <Styles>(create: StyleFactory<Styles>): Styles =>
  stylesFor(create, useTheme());

function stylesFor<Styles>(create: StyleFactory<Styles>, theme: Theme): Styles {
  const built = builtStyles[theme.appearance];
  // Looks for the key and not for a value, so a factory runs once whatever it returns.
  if (!built.has(create)) built.set(create, create(theme));
  return built.get(create) as Styles;
}
