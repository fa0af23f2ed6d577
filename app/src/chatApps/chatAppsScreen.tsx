/*
 * Shows the messaging settings: open requests, linked apps with the means to connect more, and
 * conversations. A single `useMessaging` result is passed down with the loaded data, so the
 * sections share one busy state and one error, and their buttons are locked together during a
 * change. The apps section works out which providers can be linked with a code and which can be
 * installed, and for which bot. Starting a link puts a code into the shared state, and it is shown
 * below the rows while it is there.
 */
import {
  INSTALLED_PROVIDER,
  messagingConnectOptions,
  messagingProviderName,
  type PendingLink,
} from '@wemblix/client/chatApps';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { useSpaceChats } from '../chats/chatDirectory';
import { SettingsPage } from '../settings/settingsPage';
import { AlertText } from '../ui/alertText';
import { MenuPicker } from '../ui/menuPicker';
import { ChoiceRow } from '../ui/menuRows';
import { FormError, LoadFailure, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { Conversations, Requests } from './rooms';
import { EndButton } from './rowButtons';
import { SlackRows } from './slackRows';
import { type MessagingProps, useMessaging } from './useMessaging';

/** Settings of the external chat apps that are connected to the user's bots. */
export function MessagingSettings() {
  const { t } = useI18n();
  const messaging = useMessaging();
  // Loaded data takes precedence over an error, so a failed change or reload leaves the lists in
  // place with a message above them. The failure page is for a first load without data, and gives
  // way to the spinner during a retry.
  const { data, error, loading } = messaging;
  return (
    <SettingsPage>
      {data ? (
        <>
          {error && <FormError>{error}</FormError>}
          <Requests messaging={messaging} data={data} />
          <ChatApps messaging={messaging} data={data} />
          <Conversations messaging={messaging} data={data} />
        </>
      ) : error && !loading ? (
        <LoadFailure message={error} onRetry={messaging.retry} />
      ) : (
        <ActivityIndicator accessibilityLabel={t('Loading…')} />
      )}
    </SettingsPage>
  );
}

/** Lists the linked apps, and links new ones. */
function ChatApps({ messaging, data }: MessagingProps) {
  const { t } = useI18n();
  const { status, installed } = data;
  const { busy, link } = messaging;
  const bots = useSpaceChats(data.spaceId)?.bots ?? [];
  const [chosenId, setChosenId] = useState<string>();
  // Falls back to the first bot when none was chosen or the chosen one is no longer in the list.
  // Without bots it is undefined, and the row for connecting an app is left out.
  const bot = bots.find(({ id }) => id === chosenId) ?? bots[0];

  // When messaging is disabled there is nothing to link, but apps that are already linked stay
  // listed and can be unlinked.
  const providers = status.enabled ? status.providers : [];
  const options = messagingConnectOptions(providers, installed.available);
  const linkChoices = options
    .filter(({ method }) => method === 'link')
    .map(({ provider: key }) => ({ key, label: messagingProviderName(key) }));
  const canLinkSlack =
    installed.personalLinkAvailable === true && status.providers.includes(INSTALLED_PROVIDER);
  return (
    <>
      <SlackRows
        messaging={messaging}
        data={data}
        bots={bots}
        botId={bot?.id}
        canInstall={options.some(({ method }) => method === 'install')}
        canLink={canLinkSlack}
      />
      <SettingsGroup>
        {status.identities.map(({ id, provider, address, botName }) => (
          <SettingsRow
            key={id}
            title={messagingProviderName(provider)}
            detail={[address, botName].filter(Boolean).join(', ')}
            trailing={
              <EndButton
                label={t('Unlink')}
                subject={address}
                prominence="destructive"
                disabled={busy}
                onPress={() => messaging.unlink(id)}
              />
            }
          />
        ))}
      </SettingsGroup>
      <SettingsGroup>
        {bots.length > 1 && (linkChoices.length > 0 || canLinkSlack) && (
          <MenuPicker
            label={t('Bot')}
            choices={bots.map(({ id, name }) => ({ key: id, label: name }))}
            value={bot?.id}
            disabled={busy}
            onChange={(id) => {
              setChosenId(id);
              // The code was requested for the bot selected before. Left on the screen, it would
              // link the app to that bot instead of the new one.
              messaging.forgetLink();
            }}
          />
        )}
        {bot && linkChoices.length > 0 && (
          <ChoiceRow
            label={t('Connect a chat app')}
            choices={linkChoices}
            disabled={busy}
            onChange={(provider) => messaging.startLink(provider, bot.id)}
          />
        )}
      </SettingsGroup>
      {link && <LinkCode link={link} address={status.addresses?.[link.provider]} />}
    </>
  );
}

/**
 * The address is undefined if the status has none for this provider, and the text then names only
 * the app. The live region announces the code when it appears, and the text is selectable so that
 * it can be copied.
 */
function LinkCode({ link, address }: { link: PendingLink; address: string | undefined }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { code, provider } = link;
  const app = messagingProviderName(provider);
  return (
    <AlertText role="status" aria-live="polite" selectable style={styles.code}>
      {address
        ? t('Send {code} to {address} from {app} within 10 minutes.', { code, address, app })
        : t('Send {code} from {app} within 10 minutes.', { code, app })}
    </AlertText>
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    code: { paddingHorizontal: 16, fontSize: 17, lineHeight: 24, color: native.label },
  });
