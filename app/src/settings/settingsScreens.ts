/*
 * Maps the route name of each settings screen to its header title and background. The map is built
 * on each call, since its texts come from the given `t` and a few titles from the route's `name`
 * or `id`. `isSettingsLink` looks only at the keys, so a new key here also makes links to that
 * screen count as part of the settings.
 */
import type { t as translate } from '@wemblix/i18n';

interface SettingsScreen {
  /**
   * An empty string means the name isn't known yet: `skill` with an `id` but no `name` gets '',
   * without either 'New skill'.
   */
  title?: string;
  /** Whether the screen has the background for grouped cells. */
  grouped?: boolean;
}

/** Titles of the settings screens. Some depend on the route's parameters. */
export const settingsScreens = (
  t: typeof translate,
  { id, name }: { id?: string; name?: string },
): Readonly<Record<string, SettingsScreen>> => ({
  account: { title: t('Account'), grouped: true },
  'ai-data-sharing': { title: t('AI data sharing') },
  'archived-bots': { title: t('Archived') },
  'change-password': { title: t('Change password') },
  'signup-survey': { title: t('Welcome to Wemblix') },
  language: { title: t('Language') },
  'model-picker': { title: t('Model') },
  'model-connection': { title: t('Model') },
  models: { title: t('Models') },
  voice: { title: t('Voice') },
  wallet: { title: t('Wallet') },
  approvals: { title: t('Rules'), grouped: true },
  vault: { title: t('Vault'), grouped: true },
  space: { title: name ?? t('Space'), grouped: true },
  organization: { title: t('Organization'), grouped: true },
  operator: { title: t('Super admin'), grouped: true },
  messaging: { title: t('Messaging') },
  'team-conversation': { title: name ?? '' },
  integrations: { title: t('Integrations') },
  skills: { title: t('Skills') },
  skill: { title: name ?? (id ? '' : t('New skill')) },
  plugin: { title: name ?? '' },
  'integration-setup': { title: t('Server integrations') },
});
