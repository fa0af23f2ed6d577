/*
 * Loads everything the plugin screen shows and offers the actions that change it. `loadPlugin`
 * gathers the server's records, a preview fills in the contents if those records lack them, and
 * `pluginView` merges both with the marketplace entry into the `view` that screens read. Every
 * action goes through `act`, which lets one run at a time, marks it with a key and reloads
 * afterwards. The space is fixed when the screen opens, so that a later switch doesn't redirect
 * its requests.
 */
import { useQuery } from '@tanstack/react-query';
import {
  connectCatalogItem,
  isManagedPlugin,
  type PluginRouteParams,
  pluginView,
  withAccount,
} from '@wemblix/client/integrations';
import { errorText, mayHaveArrived, settleDeletion } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import type { McpServer, PluginPart } from '@wemblix/schema/integrations';
import { useNavigation } from 'expo-router';
import { useRef, useState } from 'react';

import { openExternalAddress } from '../platform/externalAddress';
import type { rpc } from '../server/procedureCall';
import { queryClient, spaceQueryKey } from '../server/queryCache';
import { useServerRead } from '../server/serverRead';
import { useServerReturn } from '../server/serverReturn';
import { captureSpaceScope } from '../session/requestScope';
import { shownSpaceId } from '../session/spaceSelection';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { NO_ALERT, useBusyAction } from '../ui/busyAction';
import { notifyAppConnected, showConnectionPending } from './appActions';
import { untilReturn } from './browserReturn';
import { lastBotIn } from './lastBotIn';
import { prefetchMarketplace, useMarketplacePlugin } from './marketplace';
import { installPlugin } from './pluginInstall';

async function loadPlugin(call: typeof rpc, spaceId: string | null, params: PluginRouteParams) {
  // The marketplace data is optional.
  void prefetchMarketplace();
  const isManaged = isManagedPlugin(params);
  // An unmanaged plugin skips both connection requests and gets empty lists. A failure of any of
  // these requests rejects the whole load.
  const [installs, servers, catalog, connections, botId] = await Promise.all([
    call('capabilities/list'),
    call('mcp/servers/list'),
    isManaged ? call('connections/catalog', {}) : [],
    isManaged ? call('connections/list') : [],
    lastBotIn(spaceId),
  ]);
  // This has to wait for the bot id from above. Unlike those requests, a failure here only means
  // that no server counts as assigned.
  const assignments = botId ? await call('mcp/assignments/list', { botId }).catch(() => []) : [];
  const assignedIds = new Set(assignments.map(({ serverId }) => serverId));
  return { installs, servers, catalog, connections, botId, assignedIds };
}

/** Loads the contents of a plugin's source whenever `isWanted` becomes true. */
function usePluginPreview(call: typeof rpc, source: string, isWanted: boolean) {
  // Built once, so the key keeps the space and source of the first render even if another space is
  // selected later. With both times at 0, a preview is stale at once and is dropped when no longer
  // used.
  const [query] = useState(() => ({
    queryKey: spaceQueryKey(shownSpaceId(), 'pluginPreview', source),
    queryFn: () => call('capabilities/pluginPreview', { source }),
    staleTime: 0,
    gcTime: 0,
  }));
  const { data, error, isFetching, refetch } = useQuery(
    { ...query, enabled: isWanted },
    queryClient,
  );
  useServerReturn(() => {
    if (error) void refetch();
  });
  // While a request is running, the previous preview and error are both withheld, so a retry looks
  // like a first load.
  return {
    preview: isFetching ? undefined : data,
    previewError:
      error && !isFetching ? errorText(error, t('Could not preview plugin')) : undefined,
    isPreviewing: isFetching,
    previewAgain: () => void refetch(),
  };
}

export const HEADER_KEY = 'header';
export const SKILLS_KEY = 'skills';

/** A plugin with its actions, in the space in which the screen was opened. */
export function usePlugin(params: PluginRouteParams) {
  const { source } = params;
  const navigation = useNavigation();
  const call = useOpenedSpaceRpc();
  // `useState` calls `shownSpaceId` on the first render only and then holds on to that space.
  const [spaceId] = useState(shownSpaceId);
  const load = useServerRead(['plugin', params], () => loadPlugin(call, spaceId, params), {
    failure: t('Could not load plugin'),
  });
  const { data, reload } = load;

  const marketplace = useMarketplacePlugin(source);

  // An installed plugin has a record of its contents, unless that is from another version.
  const needsPreview = data !== undefined && !pluginView(params, data).details;
  const { preview, previewError, isPreviewing, previewAgain } = usePluginPreview(
    call,
    source,
    needsPreview,
  );
  // `pluginView` runs twice. The call above leaves the preview out, so the need for one doesn't
  // vanish as soon as the preview supplies the details. This call includes it and makes the view
  // that is shown.
  const view = pluginView(params, { entry: marketplace.entry, ...data, preview });
  /** The first error of the required requests. */
  const loadError = load.error ?? (view.isManaged ? marketplace.error : undefined) ?? previewError;

  // Names the control that started the action. It is handed out only while `busy` is true, so a
  // leftover key marks nothing.
  const [busyKey, setBusyKey] = useState<string>();
  const { busy, error, run } = useBusyAction();
  const connecting = useRef<AbortController>(undefined);
  const act = async (
    key: string,
    fallback: string,
    task: () => Promise<unknown>,
    alertTitle: string | typeof NO_ALERT = NO_ALERT,
  ) => {
    // A press during another action is dropped, not queued.
    if (busy) return;
    setBusyKey(key);
    // The reload is part of the task that `run` waits for. The controls therefore stay busy until
    // the new data is there, and can't be pressed against the old state.
    const taskAndReload = async () => {
      await task().catch((failure) => {
        // Another device may have removed the plugin.
        if (!mayHaveArrived(failure)) void reload();
        // Passing the failure on skips the awaited reload below and lets `run` report it.
        throw failure;
      });
      await reload();
    };
    await run(taskAndReload, fallback, alertTitle);
    setBusyKey(undefined);
  };

  // Takes the complete list of wanted parts, not a difference. Without an install, it installs the
  // plugin from the preview, and sends nothing if there is none yet.
  const setParts = async (parts: PluginPart[]) => {
    if (!view.install)
      return (
        preview &&
        installPlugin(call, params, preview, parts).catch((error) => {
          // The plugin may have changed since the preview.
          if (!mayHaveArrived(error)) previewAgain();
          throw error;
        })
      );
    const { id } = view.install;
    const change = () => call('capabilities/pluginParts', { id, parts });
    // An empty list takes away the last part, so it is settled like a deletion. For example,
    // removing `skills` from `['skills']` sends `[]`.
    return parts.length === 0 ? settleDeletion(change) : change();
  };
  const without = (part: PluginPart) => view.installedParts.filter((other) => other !== part);

  return {
    view,
    data,
    isPreviewing,
    isReady: data !== undefined && view.details !== undefined,
    /** Error of the last action. */
    error,
    loadError,
    busyKey: busy ? busyKey : undefined,
    reload,
    // The preview is a query of its own which `reload` doesn't restart, so its error needs a
    // separate retry.
    loadAgain() {
      if (previewError) previewAgain();
      return reload();
    },

    // The part is taken out before it is appended, so adding one that is already installed doesn't
    // list it twice.
    addPart: (part: PluginPart, key: string, fallback: string) =>
      act(key, fallback, () => setParts([...without(part), part])),
    // The last argument replaces `NO_ALERT`, so a failed removal also passes a title for an alert.
    removePart: (part: PluginPart, key: string, fallback: string) =>
      act(key, fallback, () => setParts(without(part)), fallback),

    connectApp: () =>
      act(HEADER_KEY, t('Could not connect'), () =>
        untilReturn(async (openUrl) => {
          const { app } = view;
          if (!app || !data) return;
          // Signals an earlier attempt to stop before this one gets its own controller.
          connecting.current?.abort();
          connecting.current = new AbortController();
          const outcome = await connectCatalogItem(app, data.connections, {
            begin: (input) => call('connections/begin', input),
            complete: (input) => call('connections/complete', input),
            openUrl,
            signal: connecting.current.signal,
            isCurrent: captureSpaceScope(spaceId).isCurrent,
          });
          if (outcome.status === 'connected') {
            const { row } = outcome;
            // Before any reload: another press would connect a second account.
            if (row) load.change((known) => ({ ...known, ...withAccount(known, row) }));
            // Not awaited, so the notification doesn't prolong the busy state.
            void notifyAppConnected(call, spaceId, app);
          }
          // Focus is passed as a function because it has to be read when it is needed, not when
          // the connection began.
          if (outcome.status === 'pending')
            void showConnectionPending(call, app, data.connections, () => navigation.isFocused());
        }),
      ),

    signIn: ({ id: serverId }: McpServer, onNotRequested: () => void) =>
      act(serverId, t('Could not sign in'), async () => {
        const { webUrl } = await call('integrationSetup/get');
        // The leading slash replaces any path in `webUrl`, so only its origin is kept.
        const redirectUri = new URL('/mcp/oauth/callback', webUrl).href;
        const start = await call('mcp/oauth/begin', { serverId, redirectUri });
        // A status that matches neither condition needs no step here: the reload in `act` picks up
        // the result.
        if (start.status === 'authorization_required')
          await openExternalAddress(start.authorizationUrl);
        if (start.status === 'authorization_not_requested') onNotRequested();
      }),

    giveToBot: ({ id: serverId }: McpServer, botId: string) =>
      act(serverId, t('Could not enable tools'), () =>
        call('mcp/assignments/approve', { botId, serverId }),
      ),
  };
}
export type PluginState = ReturnType<typeof usePlugin>;
