/*
 * Renders marketplace plugins as rows, alone or grouped into category sections. `PluginSections`
 * shortens each group and leaves showing the rest to its caller through `onViewAll`. Pressing a
 * row opens the plugin route with the plugin's identity in the parameters, from which that screen
 * loads its own data.
 */
import { pluginParams, pluginSections, pluginSite } from '@wemblix/client/integrations';
import type { PluginMarketplaceEntry } from '@wemblix/schema/integrations';
import { router } from 'expo-router';

import { useI18n } from '../appearance/language';
import { Chevron } from '../ui/settingsRows';
import { categoryLabels } from './categoryLabels';
import { ConnectorGrid, ConnectorRow, ICON_SIZE, RowState } from './connectorGrid';
import { PluginIcon } from './siteIcons';

interface PluginRowProps {
  plugin: PluginMarketplaceEntry;
  /**
   * Holds `installedSource` values, not `source` values; a row looks itself up by the former.
   */
  installedSources: ReadonlySet<string>;
  /** Opens only the skills of the plugin. */
  skillsOnly?: boolean;
}

/** A marketplace plugin. */
export function PluginRow({ plugin, installedSources, skillsOnly }: PluginRowProps) {
  const { t } = useI18n();
  const { displayName, description, logo, installedSource } = plugin;
  // Route parameters are strings, and the plugin screen compares this one with "1". It is left out
  // if not set.
  const params = { ...pluginParams(plugin), ...(skillsOnly && { skillsOnly: '1' }) };
  return (
    <ConnectorRow
      icon={
        <PluginIcon name={displayName} logo={logo} site={pluginSite(plugin)} size={ICON_SIZE} />
      }
      title={displayName}
      detail={description}
      trailing={
        installedSources.has(installedSource) ? <RowState>{t('Added')}</RowState> : <Chevron />
      }
      onPress={() => router.navigate({ pathname: '/plugin', params })}
    />
  );
}

/**
 * A section of 4 plugins shows them all without a button. With 5, it shows 4 and "View all".
 */
const PLUGINS_OF_SECTION = 4;

interface PluginSectionsProps extends Pick<PluginRowProps, 'installedSources'> {
  plugins: readonly PluginMarketplaceEntry[];
  onViewAll: (category: string) => void;
}

/** The first plugins of each category. */
export function PluginSections({ plugins, installedSources, onViewAll }: PluginSectionsProps) {
  const { t } = useI18n();
  const labelOf = categoryLabels(t);
  return pluginSections(plugins).map(({ category, plugins: own }) => (
    <ConnectorGrid
      key={category}
      label={labelOf(category)}
      more={
        own.length > PLUGINS_OF_SECTION
          ? { label: t('View all'), onPress: () => onViewAll(category) }
          : undefined
      }
    >
      {own.slice(0, PLUGINS_OF_SECTION).map((plugin) => (
        <PluginRow key={plugin.id} plugin={plugin} installedSources={installedSources} />
      ))}
    </ConnectorGrid>
  ));
}
