/*
 * Shows the Slack workspaces in one of two layouts. Without a workspace there is a single row that
 * introduces Slack and offers to connect it. Otherwise each workspace has a row with its own
 * buttons, followed by rows to link direct messages and to add another workspace. The parent
 * decides what may be installed or linked and which bot is selected, and the actions run through
 * the shared `messaging` state.
 */
import { INSTALLED_PROVIDER, messagingProviderName } from '@wemblix/client/chatApps';

import { useI18n } from '../appearance/language';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { EndButton, RowButtons, SubjectButton } from './rowButtons';
import type { MessagingProps } from './useMessaging';

interface SlackRowsProps extends MessagingProps {
  bots: readonly { id: string; name: string }[];
  /** The bot that receives direct messages once they are linked. */
  botId: string | undefined;
  canInstall: boolean;
  /**
   * Concerns the general link button for the selected bot. The buttons of the workspaces depend on
   * the provider list in the status instead.
   */
  canLink: boolean;
}

/** Lists the connected workspaces, and connects new ones. */
export function SlackRows({ messaging, data, bots, botId, canInstall, canLink }: SlackRowsProps) {
  const { t } = useI18n();
  const { busy, startLink } = messaging;
  const installations = data.installed.installations.filter(
    ({ provider }) => provider === INSTALLED_PROVIDER,
  );
  const name = messagingProviderName(INSTALLED_PROVIDER);
  // Is false when linking isn't possible, so it can be placed directly in both layouts. Without a
  // bot it stays visible but disabled, since a link needs a bot to belong to.
  const linkButton = canLink && (
    <SubjectButton
      label={t('Link DMs')}
      subject={name}
      disabled={busy || !botId}
      onPress={() => botId && startLink(INSTALLED_PROVIDER, botId)}
    />
  );

  // Disconnecting the last workspace leads back to this layout.
  if (installations.length === 0)
    return (
      <SettingsGroup>
        {canInstall && (
          <SettingsRow
            title={name}
            detail={t('Chat with your bot from Slack.')}
            below={
              <RowButtons>
                {linkButton}
                <SubjectButton
                  label={t('Connect')}
                  subject={name}
                  prominence="primary"
                  disabled={busy}
                  onPress={messaging.install}
                />
              </RowButtons>
            }
          />
        )}
      </SettingsGroup>
    );
  return (
    <SettingsGroup>
      {installations.map((installation) => {
        const { id, provider, workspaceName } = installation;
        const bot = bots.find((other) => other.id === installation.botId);
        // The name stored with the installation comes first, then that of the user's bot with the
        // same id. If neither exists, the detail shows only the workspace. Linking from this row
        // uses the bot of the installation, not the one selected on the screen.
        const botName = installation.botName ?? bot?.name;
        return (
          <SettingsRow
            key={id}
            title={messagingProviderName(provider)}
            detail={[workspaceName, botName].filter(Boolean).join(', ')}
            below={
              <RowButtons>
                {data.status.providers.includes(provider) && (
                  <SubjectButton
                    label={t('Link DMs')}
                    subject={workspaceName}
                    disabled={busy}
                    onPress={() => startLink(provider, installation.botId)}
                  />
                )}
                <EndButton
                  label={t('Disconnect')}
                  subject={workspaceName}
                  prominence="destructive"
                  disabled={busy}
                  onPress={() => messaging.uninstall(id)}
                />
              </RowButtons>
            }
          />
        );
      })}
      {linkButton && <SettingsRow title={name} trailing={linkButton} />}
      {canInstall && (
        <SettingsRow
          title={t('Add workspace')}
          tinted
          disabled={busy}
          dimmed={busy}
          onPress={messaging.install}
        />
      )}
    </SettingsGroup>
  );
}
