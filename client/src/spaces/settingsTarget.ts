/** What a settings screen edits: the account, or the overrides of one space. */
export type SettingsTarget =
  { readonly scope: 'account' } | { readonly scope: 'space'; readonly spaceId: string };

/** A constant, so that the reference is stable across renders. */
export const ACCOUNT_SETTINGS: SettingsTarget = { scope: 'account' };

/** The target of a route: the account, unless the route has a single space id. */
export const settingsTarget = (spaceId: unknown): SettingsTarget =>
  typeof spaceId === 'string' && spaceId ? { scope: 'space', spaceId } : ACCOUNT_SETTINGS;
