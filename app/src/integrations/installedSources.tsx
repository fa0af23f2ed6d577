/*
 * Lists what is installed under one heading: plugins with connectors, then servers without a
 * plugin, then tool sources. The rows read `integrations.data` and keep no state of their own;
 * their buttons call `integrations.sources` or open the plugin page, and the outcome comes back
 * through the same data. The server row, its filter and the error block are exported because the
 * search results use them too.
 */
import {
  hasPluginConnector,
  installedPluginParams,
  mcpServerReady,
} from '@wemblix/client/integrations';
import type { t as translate } from '@wemblix/i18n';
import {
  type CapabilityInstall,
  MCP_OAUTH_CLIENT_REQUIRED,
  type McpServer,
} from '@wemblix/schema/integrations';
import { router } from 'expo-router';

import { useI18n } from '../appearance/language';
import { RowButton } from '../ui/rowButton';
import { FormError, LoadFailure } from '../ui/settingsRows';
import { ConnectorGrid, ConnectorRow, ICON_SIZE } from './connectorGrid';
import { ConnectorIcon } from './connectorIcon';
import { PluginIcon } from './siteIcons';
import { signingInKey } from './sourceActions';
import type { IntegrationsScreenState } from './useIntegrations';

interface OwnProps {
  integrations: IntegrationsScreenState;
}

/**
 * Doubles as a filter: an install whose kind has no entry here, such as a plugin, gets no
 * `ToolSourceRow`.
 */
const SOURCE_KINDS: Partial<Record<CapabilityInstall['kind'], string>> = {
  mcp: 'MCP',
  api: 'OpenAPI',
  graphql: 'GraphQL',
};

/** Returns the servers that don't belong to a plugin. */
export const ownServers = (servers: readonly McpServer[]) =>
  servers.filter(({ installId }) => !installId);

/** Installed plugins with connectors, MCP servers and tool sources. */
export function InstalledSources({ integrations }: OwnProps) {
  const { t } = useI18n();
  const { installs, servers, removeError } = integrations.data;
  // A plugin without a connector gets no row, so this list can be empty although `installs` isn't.
  const plugins = installs.filter(
    (install) => install.kind === 'plugin' && hasPluginConnector(install),
  );
  return (
    <>
      <ConnectorGrid label={t('Apps')}>
        {plugins.map((install) => (
          <ConnectorPluginRow key={install.id} integrations={integrations} install={install} />
        ))}
        {ownServers(servers).map((server) => (
          <SavedServerRow key={server.id} integrations={integrations} server={server} />
        ))}
        {installs
          .filter(({ kind }) => SOURCE_KINDS[kind])
          .map((install) => (
            <ToolSourceRow key={install.id} integrations={integrations} install={install} />
          ))}
      </ConnectorGrid>
      <ServersError integrations={integrations} />
      {removeError && <FormError>{removeError}</FormError>}
    </>
  );
}

/** Why the MCP servers could not be loaded, or the last sign-in failed. */
export function ServersError({ integrations }: OwnProps) {
  // `IntegrationList` shows `error` in a block of its own, so the same text would appear twice
  // without this comparison. Two different messages are both shown.
  const { error, serversError } = integrations.data;
  return serversError && serversError !== error ? (
    <LoadFailure message={serversError} onRetry={() => integrations.state.retryRefresh()} />
  ) : null;
}

function ConnectorPluginRow({ integrations, install }: OwnProps & { install: CapabilityInstall }) {
  const { t } = useI18n();
  const { servers, plugins } = integrations.data;
  // The counterpart of `ownServers`: these servers are counted in the plugin's row instead of
  // getting rows themselves. If one of three isn't ready, the row says "3 connectors" and offers
  // "Sign in". With no servers `every` is true, so there is no button.
  const own = servers.filter(({ installId }) => installId === install.id);
  const params = installedPluginParams(install, plugins);
  // The "Sign in" button does the same as the row: it opens the plugin page and starts no sign-in
  // here.
  const open = () => router.navigate({ pathname: '/plugin', params });
  return (
    <ConnectorRow
      icon={
        <PluginIcon name={params.name} logo={params.logo} site={params.site} size={ICON_SIZE} />
      }
      title={params.name}
      detail={own.length === 1 ? t('1 connector') : t('{count} connectors', { count: own.length })}
      action={own.every(mcpServerReady) ? null : <RowButton label={t('Sign in')} onPress={open} />}
      onPress={open}
    />
  );
}

export function SavedServerRow({ integrations, server }: OwnProps & { server: McpServer }) {
  const { t } = useI18n();
  const { data, sources } = integrations;
  const { id, name, enabled, oauthStatus } = server;
  // Offered after an expired sign-in, and for the server whose id is `newServerId` whatever its
  // OAuth status. A disabled server doesn't get the button in either case.
  const canSignIn = enabled && (oauthStatus === 'reconnect' || id === data.newServerId);
  return (
    <ConnectorRow
      icon={<ConnectorIcon name={name} size={ICON_SIZE} />}
      title={name}
      detail={serverStatus(t, server)}
      action={
        canSignIn && (
          <RowButton
            label={t('Connect OAuth')}
            busy={data.busyKey === signingInKey(id)}
            onPress={() => void sources.authorizeMcp(id)}
          />
        )
      }
    />
  );
}

/**
 * The first match wins, so the order of the checks is their priority. A disabled server with an
 * expired sign-in reads "Disabled", and a saved secret is mentioned only if no OAuth status
 * applies.
 */
function serverStatus(t: typeof translate, server: McpServer): string {
  const { enabled, health, oauthClientId, oauthStatus, hasSecret } = server;
  if (!enabled) return t('Disabled');
  // Once a client ID is saved, the same health code no longer counts and the OAuth status below
  // decides.
  if (health.code === MCP_OAUTH_CLIENT_REQUIRED && !oauthClientId)
    return t('Needs an OAuth client ID');
  if (oauthStatus === 'reconnect') return t('OAuth expired');
  if (oauthStatus === 'connected') return t('OAuth connected');
  return hasSecret ? t('Credential saved') : t('No auth');
}

function ToolSourceRow({ integrations, install }: OwnProps & { install: CapabilityInstall }) {
  const { t } = useI18n();
  const { data, sources } = integrations;
  // A removal is marked by the bare install id, a sign-in by `signingInKey(id)`. Both are kept in
  // the one `busyKey`, so the formats have to match what the actions set.
  const isRemoving = data.busyKey === install.id;
  return (
    <ConnectorRow
      icon={<ConnectorIcon name={install.name} size={ICON_SIZE} />}
      title={install.name}
      detail={SOURCE_KINDS[install.kind]}
      action={
        <RowButton
          label={isRemoving ? t('Removing…') : t('Remove')}
          prominence="destructive"
          disabled={isRemoving}
          onPress={() => void sources.removeSource(install)}
        />
      }
    />
  );
}
