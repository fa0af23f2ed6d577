/*
 * Lists the user's skills, the installed plugins that bring skills, and a searchable catalog of
 * packs. Two server reads feed the page: one for the skills, and one that joins the marketplace
 * with the installed capabilities. One search state holds both the query and the number of packs
 * shown, and the catalog is drawn from a deferred copy of it. Rows lead to the skill editor or the
 * plugin screen by route params.
 */
import { installedPluginParams, pluginSkillCount, skillPacks } from '@wemblix/client/integrations';
import { skillDisplayName } from '@wemblix/client/skills';
import { router, Stack } from 'expo-router';
import { useDeferredValue, useState } from 'react';
import { ActivityIndicator, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { ConnectorGrid, ConnectorRow, ICON_SIZE } from '../integrations/connectorGrid';
import { RepositoryForm } from '../integrations/customSources';
import { loadMarketplace } from '../integrations/marketplace';
import { PluginRow } from '../integrations/pluginList';
import { PluginIcon } from '../integrations/siteIcons';
import { SkillSymbol } from '../integrations/spaceAvailability';
import { useServerRead } from '../server/serverRead';
import { SettingsPage } from '../settings/settingsPage';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { NativeActionButton } from '../ui/actionButton';
import { trailingHeaderOptions } from '../ui/headerButtons';
import { ListSearchInput } from '../ui/searchField';
import {
  Chevron,
  LoadFailure,
  SettingsGroup,
  SettingsLabel,
  SettingsRow,
} from '../ui/settingsRows';
import { NativeSymbol } from '../ui/symbol';

const PACKS_OF_PAGE = 20;
/**
 * The query and the page size are reset together. After two presses of the button below the
 * catalog, packs is 60. Typing then spreads this object and starts the new query at 20 again.
 */
const FIRST_PAGE = { query: '', packs: PACKS_OF_PAGE };

/** The user's skills, those of installed plugins, and a catalog. */
export function SkillsScreen() {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const call = useOpenedSpaceRpc();
  // This list includes skills of plugins too. They are filtered out of the first group, since the
  // plugin group counts them from the installs instead.
  const skills = useServerRead(['agentSkills/list'], () => call('agentSkills/list'));
  const plugins = useServerRead(['plugins'], async () => {
    // If either request rejects, the whole read fails. A registry that is merely unavailable
    // doesn't reject: its entries are lacking, and isPartial records that.
    const [{ entries, unavailableRegistries }, installs] = await Promise.all([
      loadMarketplace(),
      call('capabilities/list'),
    ]);
    return {
      entries,
      installs: installs.filter(({ kind }) => kind === 'plugin'),
      isPartial: unavailableRegistries.length > 0,
    };
  });
  const [isImporting, setImporting] = useState(false);
  // Held here and not in the form, so that a typed address survives closing and reopening the
  // form.
  const [repository, setRepository] = useState('');
  const [search, setSearch] = useState(FIRST_PAGE);
  // The search field shows search.query at once, while the catalog may follow in a later render.
  // Deferring the object as a whole keeps a new query from being shown with the pack count of the
  // old one.
  const { query, packs: shownPacks } = useDeferredValue(search);

  // The defaults cover the time before the first answer and a read that failed without data, so
  // the sections below can render with empty lists.
  const { entries = [], installs = [], isPartial = false } = plugins.data ?? {};
  const installedSources = new Set(installs.map(({ source }) => source));
  // Covers a partial answer as well as a failed read. With it, the retry message shows when
  // nothing is loading, and a spinner takes its place during the retry. A reload of a complete
  // list shows neither.
  const isIncomplete = isPartial || plugins.error !== undefined;
  // Holds all matches, not just the page shown, because its length decides whether more can be
  // asked for. With 45 matches, the button appears at 20 and at 40 and is gone at 60.
  const packs = skillPacks(entries, query);
  return (
    <SettingsPage>
      <Stack.Screen
        options={trailingHeaderOptions(t('From GitHub'), () => setImporting(!isImporting))}
      />
      {isImporting && (
        <RepositoryForm address={repository} onChangeAddress={setRepository} autoFocus skillsOnly />
      )}
      <SettingsGroup label={t('Your skills')}>
        {skills.data
          ?.filter(({ source }) => source !== 'plugin')
          .map((skill) => {
            // The editor loads by id alone. The row for a new skill opens the same route without
            // params, which is how the editor knows that there is nothing to load.
            const params = { id: skill.id, name: skillDisplayName(skill, t) };
            return (
              <SettingsRow
                key={skill.id}
                title={params.name}
                detail={skill.description || undefined}
                detailLines={1}
                leading={<SkillSymbol size={17} />}
                chevron="right"
                onPress={() => router.navigate({ pathname: '/skill', params })}
              />
            );
          })}
        <SettingsRow
          title={t('New skill')}
          tinted
          leading={<NativeSymbol android="add" size={17} color={tokens.link} />}
          onPress={() => router.navigate('/skill')}
        />
      </SettingsGroup>

      <ConnectorGrid label={t('Plugins')}>
        {installs
          .map((install) => ({ install, count: pluginSkillCount(install) }))
          .filter(({ count }) => count > 0)
          .map(({ install, count }) => {
            // Only plugins with at least one skill get here. The icon, title and route share these
            // params, and skillsOnly is added as the text '1' because route params are strings.
            const params = installedPluginParams(install, entries);
            return (
              <ConnectorRow
                key={install.id}
                icon={
                  <PluginIcon
                    name={params.name}
                    logo={params.logo}
                    site={params.site}
                    size={ICON_SIZE}
                  />
                }
                title={params.name}
                detail={count === 1 ? t('1 skill') : t('{count} skills', { count })}
                trailing={<Chevron />}
                onPress={() =>
                  router.navigate({ pathname: '/plugin', params: { ...params, skillsOnly: '1' } })
                }
              />
            );
          })}
      </ConnectorGrid>

      <View style={{ gap: 7 }}>
        <SettingsLabel>{t('Browse')}</SettingsLabel>
        <ListSearchInput
          label={t('Search skills')}
          query={search.query}
          setQuery={(typed) => setSearch({ ...FIRST_PAGE, query: typed })}
        />
      </View>
      {!plugins.loading && isIncomplete && (
        <LoadFailure
          message={t('Some plugins could not be loaded.')}
          onRetry={() => Promise.all([skills.reload(), plugins.reload()])}
        />
      )}
      {plugins.loading && (isIncomplete || !plugins.data) && (
        <ActivityIndicator accessibilityLabel={t('Loading…')} />
      )}
      <ConnectorGrid>
        {packs.slice(0, shownPacks).map((plugin) => (
          <PluginRow
            key={plugin.id}
            plugin={plugin}
            installedSources={installedSources}
            skillsOnly
          />
        ))}
      </ConnectorGrid>
      {packs.length > shownPacks && (
        <NativeActionButton
          label={t('Show more')}
          prominence="secondary"
          fill
          onPress={() => setSearch({ ...search, packs: search.packs + PACKS_OF_PAGE })}
        />
      )}
    </SettingsPage>
  );
}
