import { identityBots } from '@wemblix/client/chatApps';
import { settleChange, settleDeletion } from '@wemblix/client/server';
import { useNavigation } from 'expo-router';

import { openExternalAddress } from '../platform/externalAddress';
import type { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { useAppReturn } from '../settings/appReturn';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { useBusyAction } from '../ui/busyAction';
import { usePendingLink } from './pendingLink';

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

/** What reaches the user's bots from outside chat apps, and all that the user can do about it. */
export function useMessaging() {
  const call = useOpenedSpaceRpc();
  const { data, error, loading, reload, change } = useServerRead(['messaging'], () =>
    loadMessaging(call),
  );
  const action = useBusyAction();
  const [link, setLink] = usePendingLink(data?.status.identities);
  const navigation = useNavigation();

  // Codes are sent from other apps, and installations end in the browser.
  useAppReturn(() => void reload());

  const act = (request: () => Promise<unknown>) =>
    void action.run(async () => {
      setLink(undefined);
      // What was asked before this no longer counts.
      change((current) => current);
      try {
        await request();
      } finally {
        // After a failure, too: only its answer may have been lost.
        await reload();
      }
    });

  return {
    data,
    error: action.error ?? error,
    loading,
    busy: action.busy,
    link,
    forgetLink: () => setLink(undefined),
    retry: () => {
      action.setError(undefined);
      void reload();
    },

    startLink: (provider: string, botId: string) =>
      act(async () => {
        const knownIdentityBots = identityBots(data?.status.identities ?? []);
        const { code, expiresAt } = await call('messaging/link/start', { botId });
        setLink({ code, expiresAt, botId, provider, knownIdentityBots });
      }),
    unlink: (identityId: string) =>
      act(() => settleDeletion(() => call('messaging/identities/unlink', { identityId }))),

    install: () =>
      act(async () => {
        const { url } = await call('messaging/installations/start', {});
        if (navigation.isFocused()) await openExternalAddress(url);
      }),
    uninstall: (id: string) =>
      act(() => settleDeletion(() => call('messaging/installations/remove', { id }))),

    answerInvitation: (membershipId: string, accept: boolean) =>
      act(() =>
        settleChange(call('messaging/channels/respond', { membershipId, accept }), async () => {
          const memberships = await call('messaging/channels/list');
          return !memberships.some(({ id, status }) => id === membershipId && status === 'invited');
        }),
      ),
    leaveChannel: (membershipId: string) =>
      act(() => settleDeletion(() => call('messaging/channels/leave', { membershipId }))),
    answerConnection: (connectionId: string, accept: boolean) =>
      act(() =>
        settleChange(call('messaging/connections/respond', { connectionId, accept }), async () => {
          const connections = await call('messaging/connections/list');
          return !connections.some(({ id, status }) => id === connectionId && status === 'pending');
        }),
      ),
    revokeConnection: (connectionId: string) =>
      act(() => settleDeletion(() => call('messaging/connections/revoke', { connectionId }))),
  };
}
export type Messaging = ReturnType<typeof useMessaging>;

/** What every group of the screen gets once everything has loaded. */
export interface MessagingProps {
  messaging: Messaging;
  data: MessagingData;
}
