/*
 * Switches between the list, the form for adding something by hand and the detail page of an app.
 * The form takes precedence over the detail page, and the list is merely hidden beneath either.
 * Route parameters can open a view directly: `addMcp` sets the initial state, while `app` is
 * turned into a selection after loading and then removed from the route.
 */
import { catalogItemKey } from '@wemblix/client/integrations';
import type { ConnectionCatalogItem } from '@wemblix/schema/integrations';
import { Redirect, router, useLocalSearchParams } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import type { KeyboardAwareScrollViewRef } from 'react-native-keyboard-controller';

import { SettingsPage } from '../settings/settingsPage';
import { useBackPress } from '../ui/backPress';
import { AppDetail } from './appDetail';
import { AddCustomMenu, type CustomKind, CustomSource } from './customSources';
import { IntegrationList } from './integrationList';
import { useIntegrations } from './useIntegrations';

/** Apps, plugins and tools for the bots of the selected space. */
export function Integrations() {
  const params = useLocalSearchParams<{ app?: string; botId?: string; addMcp?: string }>();
  const integrations = useIntegrations();
  const { data, state } = integrations;
  const [adding, setAdding] = useState<CustomKind | undefined>(
    params.addMcp === '1' ? 'mcp' : undefined,
  );
  const [repository, setRepository] = useState('');
  // Holds a key instead of the app, so the page follows each reload of the catalog and closes if
  // the entry is gone. After a switch to another space the ids differ and the list returns.
  const [selected, setSelected] = useState<{ key: string; spaceId?: string }>();
  // With nothing selected and no space known, both sides are `undefined`. The search then looks
  // for an undefined key and finds nothing.
  const app =
    selected?.spaceId === data.spaceId
      ? data.catalog.find((item) => catalogItemKey(item) === selected?.key)
      : undefined;

  const select = (key: string) => {
    // Otherwise the message of an earlier action would still be there when another app is opened.
    state.change({ error: undefined });
    setSelected({ key, spaceId: data.spaceId });
  };
  /** Only closes this app: the user may have opened another one meanwhile. */
  const closeDetail = (closed: ConnectionCatalogItem) =>
    setSelected((open) => (open?.key === catalogItemKey(closed) ? undefined : open));
  const startAdding = (kind: CustomKind) => {
    state.change({ addError: undefined });
    setAdding(kind);
  };
  // Ignored until the data has loaded, as the selection also records the space.
  const wanted = data.loaded ? params.app : undefined;
  // Sets state during rendering, which React permits for a component's own state. The comparison
  // ends the repetition: the next render finds the key already selected.
  if (wanted && selected?.key !== wanted) setSelected({ key: wanted, spaceId: data.spaceId });
  useEffect(() => {
    // Without this, closing the app would select it again in the next render.
    if (wanted) router.setParams({ app: undefined });
  }, [wanted]);

  const list = useRef<KeyboardAwareScrollViewRef>(null);
  useBackPress(() => {
    // False leaves the press to others: to the handler of the open form, or to the navigation if
    // the list is shown.
    if (adding || !app) return false;
    closeDetail(app);
    return true;
  });

  const isListShown = !adding && !app;
  return (
    <>
      {/* Stays mounted to keep its scroll position. */}
      <View style={{ flex: 1, display: isListShown ? 'flex' : 'none' }}>
        <SettingsPage scrollRef={list}>
          <AddCustomMenu onChoose={startAdding} />
          <IntegrationList
            integrations={integrations}
            onOpenApp={(item: ConnectionCatalogItem) => select(catalogItemKey(item))}
            scrollTo={(y) => list.current?.scrollTo({ y, animated: true })}
          />
        </SettingsPage>
      </View>
      {adding && (
        <SettingsPage>
          <CustomSource
            integrations={integrations}
            kind={adding}
            address={repository}
            onChangeAddress={setRepository}
            botId={params.botId}
            onClose={() => setAdding(undefined)}
          />
        </SettingsPage>
      )}
      {!adding && app && (
        <SettingsPage>
          <AppDetail
            key={catalogItemKey(app)}
            integrations={integrations}
            app={app}
            onClose={() => closeDetail(app)}
          />
        </SettingsPage>
      )}
    </>
  );
}

/** Target of links from other clients. */
export const IntegrationSetup = () => <Redirect href="/integrations" />;
