/*
 * Carries out what the user does with apps and their accounts: connecting, renaming, revoking and
 * uninstalling. Each action runs through `act` of the shared integrations state, with a busy key
 * that screens compare to tell what is in progress, and a fallback message. Server results go into
 * the state through `updateAccount`, and all but renaming also refresh it from the server.
 * Connecting additionally waits for the browser, and then either tells a bot about the new app or
 * says that the connection is still pending.
 */
import {
  catalogItemAccounts,
  catalogItemKey,
  connectCatalogItem,
  connectedAccounts,
} from '@wemblix/client/integrations';
import { captureSession, settleDeletion } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import type { Connection, ConnectionCatalogItem } from '@wemblix/schema/integrations';

import { showAlert } from '../platform/alerts';
import type { rpc } from '../server/procedureCall';
import { untilReturn } from './browserReturn';
import type { IntegrationsState } from './integrationsState';
import { lastBotIn } from './lastBotIn';

/**
 * The prefix keeps this apart from the plain item key used while connecting, so a screen can tell
 * the two apart by the busy key alone.
 */
export const uninstallingKey = (app: ConnectionCatalogItem) => `uninstall:${catalogItemKey(app)}`;

/** Notifies the last used bot that an app was connected. */
export async function notifyAppConnected(
  call: typeof rpc,
  spaceId: string | null,
  { connectorId, slug: provider }: ConnectionCatalogItem,
): Promise<void> {
  const botId = await lastBotIn(spaceId);
  // Without a bot there is nobody to tell, and no call is made.
  if (!botId) return;
  // The bot also detects the app itself.
  await call('onboarding/appConnected', { botId, provider, connectorId }).catch(() => {});
}

/** Shows nothing if the user has finished an earlier attempt meanwhile. */
export async function showConnectionPending(
  call: typeof rpc,
  app: ConnectionCatalogItem,
  known: readonly Connection[],
  isShown: () => boolean,
): Promise<void> {
  // If the list can't be loaded, the known accounts stand in for it. The counts are then equal, so
  // the alert still appears.
  const now = await call('connections/list').catch(() => known);
  // Counts accounts instead of looking for one, since the app may have had some before: from one
  // known account to two means that an attempt has succeeded.
  const isConnected = connectedAccounts(now, app).length > connectedAccounts(known, app).length;
  // `isShown` is asked after the request, because the user may have left the screen while it ran.
  if (isConnected || !isShown()) return;
  await showAlert(
    t('Connection pending'),
    t('Finish connecting in the browser, then refresh this page.'),
  );
}

/** Actions for apps and their accounts. */
export function createAppActions(state: IntegrationsState) {
  const { act, getSnapshot, retryRefresh, updateAccount } = state;
  // Shared by all `connect` calls on this object, so that a new attempt can abort the previous
  // one.
  let connecting: AbortController | undefined;

  // The revoked account is built here from the one passed in, so callers can update the state
  // before the refresh.
  const revoke = async (call: typeof rpc, account: Connection) => {
    await settleDeletion(() => call('connections/revoke', { connectionId: account.id }));
    return { ...account, status: 'revoked' as const };
  };

  return {
    /** Connects another account. Cancels a pending authorization. */
    connect(app: ConnectionCatalogItem): Promise<boolean> {
      connecting?.abort();
      connecting = new AbortController();
      const { signal } = connecting;
      const action = {
        busyKey: catalogItemKey(app),
        fallback: t('Could not connect'),
        isCancelable: true,
      };
      // `untilReturn` may resolve before the authorization ends, once the app has been back in the
      // foreground for a while. The action then ends and the user can try again, while this task
      // goes on.
      return act(action, ({ call, spaceId, isCurrent }) =>
        untilReturn(async (openUrl) => {
          try {
            // Taken before the browser opens. The same list later serves as the baseline for
            // detecting an account added meanwhile.
            const { connections } = getSnapshot();
            const outcome = await connectCatalogItem(app, connections, {
              begin: (input) => call('connections/begin', input),
              complete: (input) => call('connections/complete', input),
              openUrl,
              signal,
              isCurrent,
            });
            // Not awaited, so the action doesn't stay busy until the alert is dealt with.
            if (outcome.status === 'pending')
              void showConnectionPending(call, app, connections, isCurrent);
            if (outcome.status !== 'connected') return;
            if (outcome.row) updateAccount(outcome.row);
            void notifyAppConnected(call, spaceId, app);
            await retryRefresh();
          } catch (failure) {
            // An attempt aborted by a newer one ends quietly. Other failures are passed on.
            if (!signal.aborted) throw failure;
          }
        }),
      );
    },

    /** Saves the label even if the screen is closed. */
    renameAccount(account: Connection, label: string): Promise<boolean> {
      const displayName = label.trim();
      // A blank or unchanged label counts as success without a request, so the caller can drop its
      // draft. For example, "  Work " is trimmed to "Work" and isn't sent if that is already the
      // name.
      if (!displayName || displayName === account.displayName) return Promise.resolve(true);
      const action = {
        busyKey: `rename:${account.id}`,
        fallback: t('Could not rename connection'),
      };
      return act(action, async ({ call, isCurrent }) => {
        const renamed = await call('connections/rename', { connectionId: account.id, displayName });
        if (isCurrent()) updateAccount(renamed);
      });
    },

    revokeAccount(account: Connection): Promise<boolean> {
      const action = { busyKey: account.id, fallback: t('Could not revoke connection') };
      return act(action, async ({ call, isCurrent }) => {
        const revoked = await revoke(call, account);
        if (isCurrent()) updateAccount(revoked);
        await retryRefresh();
      });
    },

    /** Disconnects all accounts of an app, even if the screen is closed. */
    uninstall(app: ConnectionCatalogItem): Promise<boolean> {
      const action = { busyKey: uninstallingKey(app), fallback: t('Could not revoke connection') };
      // Captured before the action starts, so that each later check compares with the session in
      // which the user asked for this.
      const isSameSession = captureSession();
      return act(action, async ({ call, isCurrent }) => {
        try {
          // The accounts are read once and revoked one after another. If one fails, the loop stops
          // and the remaining ones are left connected.
          for (const account of catalogItemAccounts(getSnapshot().connections, app)) {
            if (!isSameSession()) return;
            const revoked = await revoke(call, account);
            if (isCurrent()) updateAccount(revoked);
          }
        } finally {
          // Runs after success, failure and a changed session alike, since some accounts may
          // already be revoked.
          await retryRefresh();
        }
      });
    },
  };
}
