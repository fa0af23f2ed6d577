/*
 * Shows the rows that lead to other settings screens, with the approval rows between two lists of
 * links. A link is plain data: a title, a screen and perhaps a condition. On each render the
 * conditions are checked against the account passed in and the messaging status read here, so a
 * row appears once the data it depends on has arrived.
 */
import { ACCOUNT_SETTINGS } from '@wemblix/client/spaces';
import type { MessageKey } from '@wemblix/i18n';
import type { Me } from '@wemblix/schema/account';
import { router } from 'expo-router';

import { useI18n } from '../appearance/language';
import {
  ApprovalModeRow,
  ApprovalRulesRow,
  useApprovalSettings,
} from '../approvals/approvalSettings';
import { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { openSettingsLink } from '../settings/settingsSheet';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';

interface LinkConditions {
  me: Me | undefined;
  hasMessaging: boolean;
}

interface SettingsLink {
  title: MessageKey;
  /**
   * Route without its leading slash. It is also the React key, so it must be unique within its
   * list.
   */
  screen: string;
  /** Whether to show the row; defaults to always. */
  isOffered?: (conditions: LinkConditions) => boolean;
}

const linksBeforeApprovals: readonly SettingsLink[] = [
  { title: 'Board', screen: 'board', isOffered: ({ me }) => me?.ticketBoardEnabled === true },
  { title: 'Artifacts', screen: 'artifacts' },
  {
    title: 'Models',
    screen: 'models',
    // The check for undefined keeps the row hidden until the account is known;
    // `!me?.modelsManaged` would be true before that.
    isOffered: ({ me }) => me !== undefined && !me.modelsManaged,
  },
];

const linksAfterApprovals: readonly SettingsLink[] = [
  { title: 'Vault', screen: 'vault' },
  { title: 'Wallet', screen: 'wallet', isOffered: ({ me }) => Boolean(me?.paymentWalletProvider) },
  { title: 'Integrations', screen: 'integrations' },
  { title: 'Skills', screen: 'skills' },
  { title: 'Voice', screen: 'voice' },
  { title: 'Messaging', screen: 'messaging', isOffered: ({ hasMessaging }) => hasMessaging },
  { title: 'AI data sharing', screen: 'ai-data-sharing' },
];

export function LinksGroup({ me, busy }: { me: Me | undefined; busy: boolean }) {
  const { t } = useI18n();
  const messaging = useServerRead(['messaging/status'], () => rpc('messaging/status'));
  const approvals = useApprovalSettings(ACCOUNT_SETTINGS);
  // Without data the comparison is false, so the messaging row stays out until the status is
  // there.
  const conditions = { me, hasMessaging: messaging.data?.enabled === true };

  // A link without a condition yields undefined, which `??` turns into true. A condition that
  // returns false stays false.
  const rows = (links: readonly SettingsLink[]) =>
    links
      .filter(({ isOffered }) => isOffered?.(conditions) ?? true)
      .map(({ title, screen }) => (
        <SettingsRow
          key={screen}
          title={t(title)}
          chevron="right"
          disabled={busy}
          onPress={() => openSettingsLink(router, `/${screen}`)}
        />
      ));
  return (
    <SettingsGroup>
      {rows(linksBeforeApprovals)}
      <ApprovalModeRow approvals={approvals} disabled={busy} />
      {approvals.ruleCount > 0 && (
        <ApprovalRulesRow
          count={approvals.ruleCount}
          disabled={busy}
          onPress={() => router.navigate('/approvals')}
        />
      )}
      {rows(linksAfterApprovals)}
    </SettingsGroup>
  );
}
