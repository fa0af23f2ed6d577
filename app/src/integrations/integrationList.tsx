/*
 * Shows the installed integrations, the app catalog and the plugin sections, or the matches once
 * the user types or picks a category. `search` drives the input and the picker, while its deferred
 * copy drives the results, so the two may differ for a moment. Filtering runs here over data that
 * is already in memory, and the page sizes just cut what is drawn. A failed attempt to connect
 * sets a flag, which the layout callback of the error message reads to scroll there.
 */
import {
  CONNECTION_CATALOG_PAGE_SIZE,
  catalogItemKey,
  filterConnectionCatalogItems,
  marketplaceOf,
  matchesWordPrefixes,
  OTHER_PLUGINS,
  searchMarketplace,
} from '@wemblix/client/integrations';
import type { ConnectionCatalogItem } from '@wemblix/schema/integrations';
import { useDeferredValue, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { MenuPicker } from '../ui/menuPicker';
import { ListSearchInput } from '../ui/searchField';
import { LoadFailure } from '../ui/settingsRows';
import { AppCatalog, AppTile } from './appCatalog';
import { categoryLabels } from './categoryLabels';
import { ConnectorGrid } from './connectorGrid';
import { InstalledSources, ownServers, SavedServerRow, ServersError } from './installedSources';
import { PluginRow, PluginSections } from './pluginList';
import type { IntegrationsScreenState } from './useIntegrations';

/**
 * Both the first page and the step of "Show more". With 45 plugins found, the limit goes from 20
 * to 40 to 60, and then the button disappears.
 */
const PLUGIN_PAGE_SIZE = 20;

/** Search and page sizes. */
const FIRST_PAGE = {
  query: '',
  category: '',
  apps: CONNECTION_CATALOG_PAGE_SIZE,
  plugins: PLUGIN_PAGE_SIZE,
};

interface IntegrationListProps {
  integrations: IntegrationsScreenState;
  onOpenApp: (app: ConnectionCatalogItem) => void;
  /**
   * Expects an offset within the scrolled content, as the scroll view belongs to the screen.
   */
  scrollTo: (y: number) => void;
}

/** Installed integrations and the searchable catalog. */
export function IntegrationList({ integrations, onOpenApp, scrollTo }: IntegrationListProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { data, state } = integrations;
  /** Whether to scroll to the error: the button may be far below it. */
  const scrollsToError = useRef(false);
  const connect = async (app: ConnectionCatalogItem) => {
    // A falsy result means that connecting failed. A ref is enough because the layout callback
    // reads it later and nothing is drawn from it.
    scrollsToError.current = !(await integrations.apps.connect(app));
  };
  const [search, setSearch] = useState(FIRST_PAGE);
  // Keeps typing responsive: the results may update later.
  const { query, category, ...limits } = useDeferredValue(search);

  const labelOf = categoryLabels(t);
  // Catalog plugins are compared with installed ones by `source`, hence a set of sources instead
  // of install ids.
  const installedSources = new Set(
    data.installs.filter(({ kind }) => kind === 'plugin').map(({ source }) => source),
  );
  const marketplace = marketplaceOf(data.plugins, data.catalog);
  const isTyped = query.trim() !== '';
  // A category alone counts as searching too: it replaces the installed integrations and the
  // sections by results.
  const isSearching = isTyped || category !== '';
  // Empty for a chosen category, for which `AppCatalog` is hidden as well. Apps then come from
  // `found.managedApps`.
  const apps = category ? [] : filterConnectionCatalogItems(data.catalog, query);
  const found = isSearching
    ? searchMarketplace(marketplace, query, category, labelOf)
    : { plugins: [], managedApps: [] };
  // `InstalledSources` is hidden during a search, so matching servers are listed separately.
  // Without a query it shows them itself, and a category leaves them out.
  const servers =
    isTyped && !category
      ? ownServers(data.servers).filter(({ name, description }) =>
          matchesWordPrefixes(`${name} ${description}`, query),
        )
      : [];
  // Waits for the data and the marketplace, since a list that is still empty proves nothing. The
  // full results are counted, not the part that fits on the page.
  const isNothingFound =
    isSearching &&
    data.loaded &&
    data.marketplace !== 'loading' &&
    apps.length + found.plugins.length + found.managedApps.length + servers.length === 0;

  // Keeps the fields that aren't mentioned. Typing goes past this helper and starts from
  // `FIRST_PAGE`, so that new results begin with short lists, while choosing a category resets the
  // plugin limit alone.
  const change = (next: Partial<typeof FIRST_PAGE>) =>
    setSearch((current) => ({ ...current, ...next }));
  // Callers add a page to `search` and not to the deferred `limits`, so a second press counts even
  // if the results haven't caught up with the first.
  const showMore = (onPress: () => void) => (
    <NativeActionButton label={t('Show more')} prominence="secondary" fill onPress={onPress} />
  );
  // `OTHER_PLUGINS` is added while it is the chosen category, as it can come from `onViewAll` of
  // the plugin sections. Without an entry for it the picker couldn't label its own value.
  const choices = [...marketplace.categories, ...(category === OTHER_PLUGINS ? [category] : [])];
  return (
    <>
      <ListSearchInput
        label={t('Search apps')}
        query={search.query}
        setQuery={(typed) => setSearch({ ...FIRST_PAGE, query: typed, category: search.category })}
      />
      {(choices.length > 1 || category) && (
        <View style={styles.picker}>
          <MenuPicker
            plain
            showLabel={false}
            label={t('Category')}
            value={search.category}
            choices={[
              { key: '', label: t('All') },
              ...choices.map((key) => ({ key, label: labelOf(key) })),
            ]}
            onChange={(chosen) => change({ category: chosen, plugins: PLUGIN_PAGE_SIZE })}
          />
        </View>
      )}
      {!isSearching && <InstalledSources integrations={integrations} />}
      <ConnectorGrid>
        {servers.map((server) => (
          <SavedServerRow key={server.id} integrations={integrations} server={server} />
        ))}
      </ConnectorGrid>
      {servers.length > 0 && <ServersError integrations={integrations} />}
      {data.error && (
        <View
          onLayout={({ nativeEvent: { layout } }) => {
            // `layout.y` is relative to the parent view. It serves as a scroll offset only as long
            // as no further view is put around the list.
            if (scrollsToError.current) scrollTo(layout.y);
            // Cleared on every layout, so a later change, such as rotating the device, doesn't
            // scroll the user away again.
            scrollsToError.current = false;
          }}
        >
          <LoadFailure message={data.error} onRetry={() => state.retryRefresh()} />
        </View>
      )}
      {!category && (
        <AppCatalog
          integrations={integrations}
          visible={apps.slice(0, limits.apps)}
          showFeatured={!isTyped}
          pluginForApp={marketplace.pluginForApp}
          onOpen={onOpenApp}
          onConnect={connect}
        />
      )}
      {isNothingFound && <Text style={styles.remark}>{t('No apps match your search.')}</Text>}
      {apps.length > limits.apps &&
        showMore(() => change({ apps: search.apps + CONNECTION_CATALOG_PAGE_SIZE }))}

      {data.loaded && data.marketplace === 'loading' && (
        <ActivityIndicator accessibilityLabel={t('Loading…')} />
      )}
      {data.marketplace === 'partial' && !data.error && (
        <LoadFailure
          message={t('Some plugins could not be loaded.')}
          onRetry={() => {
            // Takes the message away at once and lets the spinner above appear instead of waiting
            // for the answer, as both depend on `marketplace`.
            state.change({ marketplace: 'loading' });
            return state.retryRefresh();
          }}
        />
      )}
      {isSearching ? (
        <>
          <ConnectorGrid>
            {found.managedApps.map(({ app, plugin }) => (
              <AppTile
                key={catalogItemKey(app)}
                integrations={integrations}
                app={app}
                plugin={plugin}
                onOpen={onOpenApp}
                onConnect={connect}
              />
            ))}
            {found.plugins.slice(0, limits.plugins).map((plugin) => (
              <PluginRow key={plugin.id} plugin={plugin} installedSources={installedSources} />
            ))}
          </ConnectorGrid>
          {found.plugins.length > limits.plugins &&
            showMore(() => change({ plugins: search.plugins + PLUGIN_PAGE_SIZE }))}
        </>
      ) : (
        <PluginSections
          plugins={marketplace.plugins}
          installedSources={installedSources}
          onViewAll={(chosen) => change({ category: chosen, plugins: PLUGIN_PAGE_SIZE })}
        />
      )}
    </>
  );
}

/**
 * A function because the color of the remark comes from the theme, which `useThemedStyles`
 * supplies.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    /** Attaches it to the search field above. */
    picker: { marginTop: -16, paddingHorizontal: 16 },
    remark: { fontSize: 15, textAlign: 'center', color: native.secondaryLabel },
  });
