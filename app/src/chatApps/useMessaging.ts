/*
 * Loads the state of the chat app integrations in one server read and offers the changes to it.
 * `loadMessaging` merges five calls into one object, which `useMessaging` reads under a single
 * key. The changes go through `act`, which shares one busy action, drops the open link, sends the
 * request and reloads the whole object, so that they differ just in the request and the alert
 * title they pass on.
 */
import { identityBots } from '@wemblix/client/chatApps';
import { settleChange, settleDeletion } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import { useNavigation } from 'expo-router';

import { openExternalAddress } from '../platform/externalAddress';
import type { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { NO_ALERT, useBusyAction } from '../ui/busyAction';
import { usePendingLink } from './pendingLink';

/**
 * The calls run in parallel and succeed or fail together: if one rejects, the whole read rejects,
 * so that a caller never sees a partly filled object.
 */
async function loadMessaging(call: typeof rpc) {
  const [status, installed, memberships, connections, { current }] = await Promise.all([
    call('messaging/status'),
    call('messaging/installations/list'),
    call('messaging/channels/list'),
    call('messaging/connections/list'),
    call('spaces/list'),
  ]);
  const { id: spaceId, externalConversations } = current;
  return { spaceId, status, installed, memberships, connections, externalConversations };
}
export type MessagingData = Awaited<ReturnType<typeof loadMessaging>>;

/** Returns the connections of the bots to external chat apps, and functions to change them. */
export function useMessaging() {
  const call = useOpenedSpaceRpc();
  const { data, error, loading, reload, change } = useServerRead(['messaging'], () =>
    loadMessaging(call),
  );
  const action = useBusyAction();
  const [link, setLink] = usePendingLink(data?.status.identities);
  const navigation = useNavigation();

  // Returns at once without a promise; the outcome shows up in `busy`, `error` and the reloaded
  // `data`. An error of `request` still reaches `action.run` after the reload.
  const act = (alertTitle: string | typeof NO_ALERT, request: () => Promise<unknown>) => {
    const task = async () => {
      setLink(undefined);
      // Restarts a pending read, since its response may predate this change.
      change((current) => current);
      try {
        await request();
      } finally {
        // Also reloads after an error, since only the response may have been lost.
        await reload();
      }
    };
    void action.run(task, undefined, alertTitle);
  };

  return {
    data,
    error: action.error ?? error,
    loading,
    busy: action.busy,
    link,
    forgetLink: () => setLink(undefined),
    retry: () => {
      // `error` prefers the action's error over that of the read, so an old one would otherwise
      // stay visible after a successful reload.
      action.setError(undefined);
      return reload();
    },

    startLink: (provider: string, botId: string) =>
      act(NO_ALERT, async () => {
        // Taken before the code is requested, so that an identity linked with this code isn't
        // among the known ones.
        const knownIdentityBots = identityBots(data?.status.identities ?? []);
        const { code, expiresAt } = await call('messaging/link/start', { botId });
        // Runs after `act` has cleared the previous link. If the request fails, no link is left.
        setLink({ code, expiresAt, botId, provider, knownIdentityBots });
      }),
    unlink: (identityId: string) =>
      act(t('Could not disconnect'), () =>
        settleDeletion(() => call('messaging/identities/unlink', { identityId })),
      ),

    install: () =>
      act(NO_ALERT, async () => {
        const { url } = await call('messaging/installations/start', {});
        // The user may have left the screen while the request was running.
        if (navigation.isFocused()) await openExternalAddress(url);
      }),
    uninstall: (id: string) =>
      act(t('Could not disconnect'), () =>
        settleDeletion(() => call('messaging/installations/remove', { id })),
      ),

    answerInvitation: (membershipId: string, accept: boolean) =>
      act(t('Could not submit answer'), () =>
        settleChange(call('messaging/channels/respond', { membershipId, accept }), async () => {
          // Tells from a new list whether the answer was applied: the membership is either gone or
          // no longer `invited`. This holds for accepting as well as declining.
          const memberships = await call('messaging/channels/list');
          return !memberships.some(({ id, status }) => id === membershipId && status === 'invited');
        }),
      ),
    leaveChannel: (membershipId: string) =>
      act(t('Could not update chat'), () =>
        settleDeletion(() => call('messaging/channels/leave', { membershipId })),
      ),
    answerConnection: (connectionId: string, accept: boolean) =>
      act(t('Could not submit answer'), () =>
        settleChange(call('messaging/connections/respond', { connectionId, accept }), async () => {
          const connections = await call('messaging/connections/list');
          // Same check as for invitations, with `pending` as the unanswered status.
          return !connections.some(({ id, status }) => id === connectionId && status === 'pending');
        }),
      ),
    revokeConnection: (connectionId: string) =>
      act(t('Could not revoke connection'), () =>
        settleDeletion(() => call('messaging/connections/revoke', { connectionId })),
      ),
  };
}
export type Messaging = ReturnType<typeof useMessaging>;

/** Props of all groups on the screen. */
export interface MessagingProps {
  messaging: Messaging;
  data: MessagingData;
}
