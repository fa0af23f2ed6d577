/*
 * Renders the part of the plugin screen that lists what a plugin connects to. A plugin with an app
 * gets a single row for it; otherwise there is a row for each installed server or, if none is
 * installed, for each server named in the plugin's details. Installed servers also get buttons,
 * which call back into the `PluginState` passed down from the screen, so their busy state is
 * shared with its other actions.
 */
import { isCatalogItemConnected, mcpServerReady } from '@wemblix/client/integrations';
import type { McpServer } from '@wemblix/schema/integrations';
import { useState } from 'react';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { RowButton } from '../ui/rowButton';
import { NativeSymbol } from '../ui/symbol';
import { ConnectorGrid, ConnectorRow, RowState } from './connectorGrid';
import type { PluginState } from './usePlugin';

/** The app or MCP servers of a plugin. */
export function PluginApps({ plugin }: { plugin: PluginState }) {
  const { t } = useI18n();
  const { view, data } = plugin;
  const { app, isManaged, servers, details } = view;
  // A managed plugin offers no servers here. Without an app, the section is also absent until the
  // details are known.
  const offered = (!isManaged && details?.mcpServers) || [];
  const count = app ? 1 : offered.length;
  if (count === 0) return null;

  const icon = <NativeSymbol android="extension-puzzle-outline" size={20} />;
  // Installed servers may carry the plugin's name: for the plugin "Garden", "Garden: search" is
  // shown as "search". Other names stay as they are.
  const prefix = `${details?.name}: `;
  return (
    <ConnectorGrid label={`${t('Apps')} ${count}`}>
      {app ? (
        <ConnectorRow
          icon={icon}
          title={app.name}
          detail={t('Connector')}
          trailing={data && isCatalogItemConnected(data.connections, app) && <Connected />}
        />
      ) : servers.length > 0 ? (
        servers.map((server) => (
          <ConnectorRow
            key={server.id}
            icon={icon}
            title={server.name.startsWith(prefix) ? server.name.slice(prefix.length) : server.name}
            detail={server.endpoint ?? undefined}
            action={<ServerActions plugin={plugin} server={server} />}
          />
        ))
      ) : (
        offered.map(({ name, endpoint }) => (
          <ConnectorRow key={name} icon={icon} title={name} detail={endpoint} />
        ))
      )}
    </ConnectorGrid>
  );
}

function Connected() {
  const { t } = useI18n();
  const { tokens } = useTheme();
  return (
    <View accessible role="img" aria-label={t('Connected')}>
      <NativeSymbol android="checkmark-circle" size={20} color={tokens.success} />
    </View>
  );
}

interface ServerActionsProps {
  plugin: PluginState;
  server: McpServer;
}

/** Buttons to authorize an MCP server and to assign it to the last used bot. */
function ServerActions({ plugin, server }: ServerActionsProps) {
  const { t } = useI18n();
  const { data, busyKey } = plugin;
  // Set by the callback given to `signIn`. It hides the button although the server isn't reported
  // as ready, and is lost when the row unmounts.
  const [needsNoSignIn, setNeedsNoSignIn] = useState(false);
  const isReady = mcpServerReady(server);
  // A running action disables the buttons of every row, but only the row whose server id is the
  // key looks busy.
  const button = {
    disabled: busyKey !== undefined,
    busy: busyKey === server.id,
  };
  const botId = data?.botId;
  return (
    <View style={{ alignItems: 'flex-end', gap: 8 }}>
      {isReady && <Connected />}
      {!isReady && !needsNoSignIn && (
        <RowButton
          {...button}
          label={server.oauthStatus === 'reconnect' ? t('Reconnect') : t('Sign in')}
          onPress={() => void plugin.signIn(server, () => setNeedsNoSignIn(true))}
        />
      )}
      {botId &&
        (data.assignedIds.has(server.id) ? (
          <RowState>{t('In this bot')}</RowState>
        ) : (
          <RowButton
            {...button}
            label={t('Use in this bot')}
            onPress={() => void plugin.giveToBot(server, botId)}
          />
        ))}
    </View>
  );
}
