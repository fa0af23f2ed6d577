/*
 * Lists the MCP servers that a bot can use and links to the integrations screen to add one. The
 * server list and the bot's assignments are read together, reduced to the matching servers, and
 * drawn as read-only rows. The link passes the bot's id along as a route parameter.
 */
import type { McpServer } from '@wemblix/schema/integrations';
import { router } from 'expo-router';
import { Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useThemedStyles } from '../../appearance/theme';
import type { rpc } from '../../server/procedureCall';
import { useServerRead } from '../../server/serverRead';
import { FormError } from '../../ui/settingsRows';
import { NativeSymbol } from '../../ui/symbol';
import { Touchable } from '../../ui/touchable';
import type { BotForm } from './botForm';
import { createBoxStyles, SettingsBox } from './settingsBox';

/** Resolves to the servers for all bots of the space, and those assigned to this bot. */
async function assignedServers(call: typeof rpc, botId: string): Promise<McpServer[]> {
  // Neither request needs the other's result, so they run at the same time. If one fails, the
  // whole read fails instead of yielding a partial list.
  const [servers, assignments] = await Promise.all([
    call('mcp/servers/list'),
    call('mcp/assignments/list', { botId }),
  ]);
  // With servers A (for all bots), B and C, and an assignment of C, the result is A and C in the
  // order of the server list. A server that is both assigned and for all bots appears once.
  const own = new Set(assignments.map(({ serverId }) => serverId));
  return servers.filter(({ id, allBots }) => allBots || own.has(id));
}

export function McpServersGroup({ bot: { id: botId }, call }: BotForm) {
  const { t } = useI18n();
  const styles = useThemedStyles(createBoxStyles);
  // The bot's id is part of the key, which keeps the lists of different bots apart.
  const { data: servers, error } = useServerRead(['assignedServers', botId], () =>
    assignedServers(call, botId),
  );
  // Until the list is loaded, `servers` is undefined and only the link is shown; the remark about
  // missing servers needs a loaded, empty list. The second line of a row falls back from endpoint
  // to command to slug when a value is null or undefined.
  return (
    <SettingsBox label={t('MCP servers')} ruled>
      {servers?.length === 0 && (
        <View style={styles.row}>
          <Text style={[styles.remark, styles.grow]}>
            {t('No MCP servers assigned to this bot yet.')}
          </Text>
        </View>
      )}
      {error && (
        <View style={styles.row}>
          <FormError>{error}</FormError>
        </View>
      )}
      {servers?.map(({ id, name, endpoint, command, slug }, index) => (
        <View key={id} style={[styles.row, index > 0 && styles.ruled]}>
          <View style={styles.grow}>
            <Text numberOfLines={1} style={styles.text}>
              {name}
            </Text>
            <Text numberOfLines={1} style={styles.note}>
              {endpoint ?? command ?? slug}
            </Text>
          </View>
        </View>
      ))}
      <Touchable
        role="button"
        onPress={() =>
          router.navigate({ pathname: '/(settings)/integrations', params: { botId, addMcp: '1' } })
        }
        style={[styles.row, styles.ruled]}
      >
        <NativeSymbol android="add" />
        <Text style={[styles.text, styles.strong]}>{t('Add server')}</Text>
      </Touchable>
    </SettingsBox>
  );
}
