/** What a settings screen changes: the account, or what one space does differently. */
export type SettingsTarget =
  { readonly scope: 'account' } | { readonly scope: 'space'; readonly spaceId: string };

/** The one target of this kind, so that it stays the same value from one drawing to the next. */
export const ACCOUNT_SETTINGS: SettingsTarget = { scope: 'account' };

/** The target that a route names: the account, unless it holds a single space. */
export const settingsTarget = (spaceId: unknown): SettingsTarget =>
  typeof spaceId === 'string' && spaceId ? { scope: 'space', spaceId } : ACCOUNT_SETTINGS;
