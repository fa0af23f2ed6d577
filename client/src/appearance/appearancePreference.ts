/*
 * Narrows an unknown value to one of three preferences, then combines a preference with the
 * system's appearance to get light or dark.
 */
import type { Appearance } from './tokens';

export const APPEARANCE_PREFERENCES = ['system', 'light', 'dark'] as const;
export type AppearancePreference = (typeof APPEARANCE_PREFERENCES)[number];

export const UI_APPEARANCE_STORAGE_KEY = 'wemblet.uiAppearance';

export const isAppearancePreference = (value: unknown): value is AppearancePreference =>
  (APPEARANCE_PREFERENCES as readonly unknown[]).includes(value);

export const normalizeAppearancePreference = (value: unknown): AppearancePreference =>
  isAppearancePreference(value) ? value : 'system';

/**
 * An explicit preference ignores `system`; 'system' without a second argument gives 'dark'.
 */
export const resolveAppearance = (
  preference: AppearancePreference,
  system: Appearance = 'dark',
): Appearance => (preference === 'system' ? system : preference);
