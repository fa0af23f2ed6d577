/*
 * Sorts group memberships, connections to other users' bots and external conversations into two
 * sections by their status. Invited groups and incoming pending connections are requests with two
 * answers; approved ones are conversations that can be ended. An answer or ending goes through
 * `messaging`, and an entry changes section once the data has its new status. External
 * conversations have no such states and open their own settings screen.
 */
import { messagingProviderName } from '@wemblix/client/chatApps';
import type {
  MessagingAgentConnection,
  MessagingChannelMembership,
} from '@wemblix/schema/integrations';
import { router } from 'expo-router';

import { useI18n } from '../appearance/language';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { EndButton, RowButtons, SubjectButton } from './rowButtons';
import type { MessagingData, MessagingProps } from './useMessaging';

/** Returns the chat app of a membership, and its bot if the user has linked several. */
function membershipDetail(
  { provider, identityId }: MessagingChannelMembership,
  { status: { identities } }: MessagingData,
): string {
  // With one linked identity the bot is obvious, so the result is just "Telegram"; with two it is
  // "Telegram, Mira". The filter drops both the false of the first case and the undefined of an
  // identity that isn't found.
  const bot = identities.length > 1 && identities.find(({ id }) => id === identityId)?.botName;
  return [messagingProviderName(provider), bot].filter(Boolean).join(', ');
}

/**
 * Both sections take their names from here, so a request and the conversation it becomes have the
 * same title. A group without a name is called "Group", and the bot Pip of Ben becomes "Ben's
 * Pip".
 */
const useRoomNames = () => {
  const { t } = useI18n();
  return {
    channelName: ({ name }: MessagingChannelMembership) => name || t('Group'),
    peerName: ({ peerOwnerLabel: owner, peerBotName: bot }: MessagingAgentConnection) =>
      t("{owner}'s {bot}", { owner, bot }),
  };
};

/** Requests of groups, and of other users' bots. */
export function Requests({ messaging, data }: MessagingProps) {
  const { t } = useI18n();
  const { channelName, peerName } = useRoomNames();
  // Builds the two buttons for either kind of request. The subject makes their labels distinct, as
  // in "Approve, Flat share", and the callback receives true for approval and false for refusal.
  const answers = (subject: string, answer: (accept: boolean) => void) => (
    <RowButtons>
      <SubjectButton
        label={t('Approve')}
        subject={subject}
        prominence="primary"
        disabled={messaging.busy}
        onPress={() => answer(true)}
      />
      <SubjectButton
        label={t('Decline')}
        subject={subject}
        prominence="quiet"
        disabled={messaging.busy}
        onPress={() => answer(false)}
      />
    </RowButtons>
  );
  return (
    <SettingsGroup label={t('Requests')}>
      {data.memberships
        .filter(({ status }) => status === 'invited')
        .map((membership) => (
          <SettingsRow
            key={membership.id}
            title={channelName(membership)}
            detail={membershipDetail(membership, data)}
            below={answers(channelName(membership), (accept) =>
              messaging.answerInvitation(membership.id, accept),
            )}
          />
        ))}
      {data.connections
        .filter(({ status, incoming }) => status === 'pending' && incoming)
        .map((connection) => (
          <SettingsRow
            key={connection.id}
            title={peerName(connection)}
            below={answers(peerName(connection), (accept) =>
              messaging.answerConnection(connection.id, accept),
            )}
          />
        ))}
    </SettingsGroup>
  );
}

/** Groups, bots and external conversations that the user's bots are connected to. */
export function Conversations({ messaging, data }: MessagingProps) {
  // Leaving a group passes its own question, "Leave Choir?", while revoking a bot uses the default
  // of `EndButton`, "Disconnect Ben's Pip?".
  const { t } = useI18n();
  const { channelName, peerName } = useRoomNames();
  return (
    <SettingsGroup label={t('Conversations')}>
      {data.memberships
        .filter(({ status }) => status === 'approved')
        .map((membership) => (
          <SettingsRow
            key={membership.id}
            title={channelName(membership)}
            detail={membershipDetail(membership, data)}
            trailing={
              <EndButton
                label={t('Leave')}
                subject={channelName(membership)}
                question={t('Leave {name}?', { name: channelName(membership) })}
                prominence="quiet"
                disabled={messaging.busy}
                onPress={() => messaging.leaveChannel(membership.id)}
              />
            }
          />
        ))}
      {data.connections.map((connection) => {
        // A connection has one of three outcomes here: approved ones can be revoked, outgoing
        // pending ones are shown without a button, and the rest give false, which React doesn't
        // render.
        const title = peerName(connection);
        if (connection.status === 'approved')
          return (
            <SettingsRow
              key={connection.id}
              title={title}
              trailing={
                <EndButton
                  label={t('Revoke')}
                  subject={title}
                  prominence="quiet"
                  disabled={messaging.busy}
                  onPress={() => messaging.revokeConnection(connection.id)}
                />
              }
            />
          );
        // Incoming pending connections are left out because `Requests` already lists them. Without
        // this check they would appear twice.
        const isOutgoing = connection.status === 'pending' && !connection.incoming;
        return isOutgoing && <SettingsRow key={connection.id} title={title} value={t('Pending')} />;
      })}
      {data.externalConversations.map(({ id: conversationId, displayName, provider }) => {
        const name = displayName || t('External conversation');
        // The conversation screen loads the room by this id, so the parameter name must match the
        // one it reads.
        const params = { conversationId, name };
        return (
          <SettingsRow
            key={conversationId}
            title={name}
            detail={messagingProviderName(provider)}
            chevron="right"
            onPress={() => router.navigate({ pathname: '/team-conversation', params })}
          />
        );
      })}
    </SettingsGroup>
  );
}
