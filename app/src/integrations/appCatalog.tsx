/*
 * Shows the catalog of apps as a grid of tiles, optionally preceded by the featured ones.
 * `AppCatalog` first decides from the loading state between placeholders, nothing, a remark and
 * the grids, and then hands its callbacks to each `AppTile`. A tile works out from the shared
 * integrations data whether its app is connected or busy, and turns presses into opening or
 * connecting.
 */
import {
  buildFeaturedConnectorTiles,
  catalogItemKey,
  EMPTY_PLUGIN_CATALOG_MESSAGE,
  isCatalogItemConnected,
  managedPluginParams,
} from '@wemblix/client/integrations';
import type { ConnectionCatalogItem, PluginMarketplaceEntry } from '@wemblix/schema/integrations';
import { router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { RowButton } from '../ui/rowButton';
import { ConnectorGrid, ConnectorRow, ICON_SIZE } from './connectorGrid';
import { ConnectorIcon } from './connectorIcon';
import type { IntegrationsScreenState } from './useIntegrations';

interface AppTileProps {
  integrations: IntegrationsScreenState;
  app: ConnectionCatalogItem;
  /**
   * Replaces the app's own name in the title, the icon and the spoken label. Featured tiles use
   * it.
   */
  name?: string;
  /** A plugin with skills for the app. */
  plugin?: PluginMarketplaceEntry;
  onOpen: (app: ConnectionCatalogItem) => void;
  onConnect: (app: ConnectionCatalogItem) => void;
}

/** An app with a button to connect it or to open its accounts. */
export function AppTile(props: AppTileProps) {
  const { integrations, app, name = app.name, plugin, onOpen, onConnect } = props;
  const { t } = useI18n();
  const { data } = integrations;
  const isConnected = isCatalogItemConnected(data.connections, app);
  // Matches only while this app is being connected. Uninstalling uses a different key and leaves
  // the button enabled.
  const isBusy = data.busyKey === catalogItemKey(app);
  // A plugin takes precedence: the row then leads to the plugin's page, whether or not the app is
  // connected.
  const open = () => {
    if (plugin) router.navigate({ pathname: '/plugin', params: managedPluginParams(plugin, app) });
    else onOpen(app);
  };
  // The row can be pressed only if there is something to open. The button works separately: for a
  // connected app it calls `onOpen` even if there is a plugin.
  return (
    <ConnectorRow
      icon={<ConnectorIcon name={name} logo={app.logo} size={ICON_SIZE} />}
      title={name}
      onPress={isConnected || plugin ? open : undefined}
      action={
        <RowButton
          label={isBusy ? t('Working…') : isConnected ? t('Added') : t('Add')}
          accessibilityLabel={isConnected ? t('Added') : t('Add {name}', { name })}
          disabled={isBusy}
          onPress={() => (isConnected ? onOpen(app) : onConnect(app))}
        />
      }
    />
  );
}

interface AppCatalogProps extends Pick<AppTileProps, 'integrations' | 'onOpen' | 'onConnect'> {
  /** The matching apps of the current page. */
  visible: readonly ConnectionCatalogItem[];
  /** Shows featured apps first; false while searching. */
  showFeatured: boolean;
  /**
   * Keyed by `catalogItemKey`, the same key that tiles use for lookup.
   */
  pluginForApp: ReadonlyMap<string, PluginMarketplaceEntry>;
}

/**
 * The remaining props are collected in `tile` and spread into each `AppTile`, so a prop added to
 * the picked ones reaches the tiles without further changes here.
 */
export function AppCatalog({ visible, showFeatured, pluginForApp, ...tile }: AppCatalogProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { loaded, catalog, error } = tile.integrations.data;
  // Has to come before the check for an empty catalog, which would otherwise be reported while the
  // apps are still loading. After a failed first load, nothing is rendered here.
  if (!loaded) return error ? null : <Placeholders />;
  if (catalog.length === 0)
    return <Text style={styles.remark}>{t(EMPTY_PLUGIN_CATALOG_MESSAGE)}</Text>;

  // Without a `name`, `undefined` is passed on and the tile falls back to the app's name.
  const tileOf = (app: ConnectionCatalogItem, name?: string) => (
    <AppTile
      key={catalogItemKey(app)}
      {...tile}
      app={app}
      name={name}
      plugin={pluginForApp.get(catalogItemKey(app))}
    />
  );
  // A featured entry without a catalog item becomes a dimmed row that has neither a button nor a
  // press action. An app may appear in both grids under the same key, since keys need to be unique
  // only among siblings.
  return (
    <>
      {showFeatured && (
        <ConnectorGrid>
          {buildFeaturedConnectorTiles(catalog).map(({ id, label, item }) =>
            item ? (
              tileOf(item, label)
            ) : (
              <ConnectorRow
                key={id}
                icon={<ConnectorIcon name={label} size={ICON_SIZE} />}
                title={label}
                dimmed
                detail={t('Not in the plugin catalog')}
              />
            ),
          )}
        </ConnectorGrid>
      )}
      <ConnectorGrid>{visible.map((app) => tileOf(app))}</ConnectorGrid>
    </>
  );
}

/**
 * Widths of the text bars, varied to resemble names. They are also the React keys, so each value
 * may occur only once.
 */
const PLACEHOLDERS = [96, 132, 88, 120, 72, 140, 104, 112];

/** Placeholders while the apps load for the first time. */
function Placeholders() {
  const styles = useThemedStyles(createStyles);
  // Hidden from screen readers, as the bars carry no information.
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.placeholders}>
      {PLACEHOLDERS.map((width) => (
        <View key={width} style={styles.placeholder}>
          <View style={styles.placeholderIcon} />
          <View style={[styles.placeholderText, { width }]} />
        </View>
      ))}
    </View>
  );
}

/**
 * The placeholders repeat the measures of real rows in `ConnectorGrid`: a height of 56, side
 * padding of 16, a gap of 12 and the same icon size. Change them together, or the content will
 * jump when the apps arrive.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    remark: { fontSize: 15, textAlign: 'center', color: native.secondaryLabel },
    placeholders: { paddingVertical: 4, borderRadius: 16, backgroundColor: native.groupedCell },
    placeholder: {
      height: 56,
      paddingHorizontal: 16,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
    },
    placeholderIcon: {
      width: ICON_SIZE,
      height: ICON_SIZE,
      borderRadius: 10,
      backgroundColor: native.fillPressed,
    },
    placeholderText: { height: 12, borderRadius: 6, backgroundColor: native.fillPressed },
  });
