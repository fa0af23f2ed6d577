/*
 * Shows a plugin and lets the user add, connect or remove it. `PluginRoute` checks the route
 * parameters, then `PluginScreen` calls `usePlugin` once and hands the result to the header button
 * and to the lists of apps and skills. They therefore work on the same data and the same
 * `busyKey`, and an action started in one place disables the header button too. Removals from the
 * header and the skills list share one confirmation, which takes the other spaces into account.
 */
import { typeScale } from '@wemblix/client/appearance';
import {
  catalogItemKey,
  isCatalogItemConnected,
  type PluginRouteParams,
  skippedPluginParts,
  sourceHref,
} from '@wemblix/client/integrations';
import { Redirect, router, Stack, useLocalSearchParams } from 'expo-router';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { confirmInAlert } from '../platform/alerts';
import { openExternalAddress } from '../platform/externalAddress';
import { SettingsPage } from '../settings/settingsPage';
import { type ActionProminence, NativeActionButton } from '../ui/actionButton';
import { trailingHeaderEdge } from '../ui/headerButtons';
import { FormError, LoadFailure } from '../ui/settingsRows';
import { PluginApps } from './pluginApps';
import { PluginSkills } from './pluginSkills';
import { PluginIcon } from './siteIcons';
import { reachesOtherSpaces, SpaceAvailabilityPicker, useOwnSpaces } from './spaceAvailability';
import { HEADER_KEY, type PluginState, usePlugin } from './usePlugin';

export function PluginRoute() {
  const params = useLocalSearchParams<PluginRouteParams>();
  const { source, installedSource, name } = params;
  // A link may lack parameters. All three must be present and not empty, or the user lands on the
  // integrations page.
  if (!source || !installedSource || !name) return <Redirect href="/integrations" />;
  // The key remounts the screen for another source, so that no state of the previous plugin is
  // kept.
  return <PluginScreen key={source} params={params} />;
}

/** Details of a plugin, installed or not. */
function PluginScreen({ params }: { params: PluginRouteParams }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const plugin = usePlugin(params);
  const { view, data, error, loadError, isPreviewing } = plugin;
  const { name, description, install, details } = view;
  const spaces = useOwnSpaces();

  // The caller's title is used only if the removal stays within this space. Resolves to whether
  // the user confirmed.
  const confirmRemoval = (title: string) =>
    confirmInAlert({
      title: reachesOtherSpaces(install?.availability, spaces.length)
        ? t('Remove from every space?')
        : title,
      confirm: t('Remove'),
      destructive: true,
    });
  // Stays undefined until the details are known. Skills that clash with a built-in one are listed
  // with that reason.
  const skipped =
    details &&
    skippedPluginParts(details, (skill) =>
      t('{name} (same name as a built-in skill)', { name: skill }),
    );
  // An error equal to `loadError` is left to `LoadFailure`, which offers a retry, so it isn't
  // shown twice. The spinner stands for missing data without a load error, or for a running
  // preview. After a change of availability the plugin is reloaded, as `install` still holds the
  // old value.
  return (
    <SettingsPage>
      <Stack.Screen
        options={{
          ...trailingHeaderEdge,
          title: name,
          // The header is rendered by the navigator, so it gets the plugin state as a prop.
          // Calling `usePlugin` there would create a separate state.
          headerRight: () => <HeaderAction plugin={plugin} confirmRemoval={confirmRemoval} />,
        }}
      />
      <View style={styles.header}>
        <PluginIcon name={name} logo={view.logo} site={view.site} size={56} />
        <View style={styles.names}>
          <Text role="heading" numberOfLines={2} style={styles.name}>
            {name}
          </Text>
          <NativeActionButton
            variant="text"
            fill={false}
            label={t('View source')}
            onPress={() =>
              // Ignore the error if no browser can open the URL.
              void openExternalAddress(sourceHref(view.sourceAddress, details?.resolvedSha)).catch(
                () => {},
              )
            }
          />
        </View>
      </View>
      {description !== '' && <Text style={styles.text}>{description}</Text>}
      {install && (
        <SpaceAvailabilityPicker
          spaces={spaces}
          kind="install"
          id={install.id}
          availability={install.availability}
          onChanged={() => void plugin.reload()}
        />
      )}
      {error && error !== loadError && <FormError>{error}</FormError>}
      {loadError && <LoadFailure message={loadError} onRetry={plugin.loadAgain} />}
      {((!data && !loadError) || isPreviewing) && (
        <ActivityIndicator accessibilityLabel={t('Loading…')} />
      )}
      {params.skillsOnly !== '1' && <PluginApps plugin={plugin} />}
      <PluginSkills plugin={plugin} confirmRemoval={confirmRemoval} />
      {skipped && skipped.length > 0 && (
        <Text style={styles.remark}>{t('Not added: {list}', { list: skipped.join(', ') })}</Text>
      )}
    </SettingsPage>
  );
}

interface HeaderActionProps {
  plugin: PluginState;
  /** Asks for confirmation. The title is replaced if other spaces lose the plugin, too. */
  confirmRemoval: (title: string) => Promise<boolean>;
}

/** Adds or removes the main part of the plugin. */
function HeaderAction({ plugin, confirmRemoval }: HeaderActionProps) {
  const { t } = useI18n();
  const { view, data, busyKey, isReady } = plugin;
  const { app, isManaged, installedParts, mainPart, skillsOnly, name } = view;
  // The busy label appears only for the header's own action; actions of the lists merely disable
  // the button.
  const isBusy = busyKey === HEADER_KEY;
  // `isDisabled` replaces the `isReady` check if passed, but a running action disables the button
  // in either case.
  const button = (
    [label, busyLabel]: [string, string],
    prominence: ActionProminence,
    onPress: () => void,
    isDisabled = !isReady,
  ) => (
    <NativeActionButton
      variant="text"
      fill={false}
      label={isBusy ? busyLabel : label}
      prominence={prominence}
      disabled={isDisabled || busyKey !== undefined}
      style={{ alignSelf: 'center' }}
      onPress={onPress}
    />
  );

  // The order of these cases matters: a connected app wins over connecting, removing and adding.
  if (app && data && isCatalogItemConnected(data.connections, app)) {
    const open = () =>
      router.navigate({ pathname: '/integrations', params: { app: catalogItemKey(app) } });
    // Passing false keeps the button usable even if `isReady` is false, since it just opens the
    // app's page.
    return button([t('Added'), t('Added')], 'secondary', open, false);
  }
  // Here the button depends on the app being known, not on `isReady`.
  if (isManaged)
    return button([t('Connect'), t('Connecting…')], 'primary', plugin.connectApp, !app);
  // Checks the main part alone. If only another part is installed, the header still offers to add
  // the main one.
  if (installedParts.includes(mainPart))
    return button([t('Remove'), t('Removing…')], 'destructive', async () => {
      // Declining ends here, before anything is sent or marked as busy.
      if (await confirmRemoval(t('Remove {name}?', { name })))
        await plugin.removePart(mainPart, HEADER_KEY, t('Could not remove plugin'));
    });
  return button(
    skillsOnly ? [t('Add'), t('Adding…')] : [t('Connect'), t('Connecting…')],
    'primary',
    () => void plugin.addPart(mainPart, HEADER_KEY, t('Could not install plugin')),
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    header: { flexDirection: 'row', alignItems: 'center', gap: 16 },
    names: { flex: 1 },
    name: { fontSize: 22, fontWeight: '600', color: native.label },
    text: { fontSize: 16, lineHeight: 22, color: native.label },
    remark: { ...typeScale.caption, color: native.secondaryLabel },
  });
