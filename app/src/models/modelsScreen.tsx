/*
 * Builds the model settings page of an account or a space: a model for each role and, for an
 * account, its provider connections. Models, connections and bots are read for one space that
 * stays fixed while the page is mounted. Pickers and connection forms open through a requests
 * object that lives as long as the page. After a disconnection or a change of the main model, both
 * reads are repeated.
 */
import { settleDeletion } from '@wemblix/client/server';
import { type SettingsTarget, settingsTarget } from '@wemblix/client/spaces';
import type { ModelCredential, ModelRole } from '@wemblix/schema/models';
import { useLocalSearchParams } from 'expo-router';
import { useEffect, useState } from 'react';
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { useServerRead } from '../server/serverRead';
import { rpcIn } from '../server/spaceCall';
import { selectedSpaceId } from '../session/spaceSelection';
import { SettingsPage } from '../settings/settingsPage';
import { settingsRpc } from '../settings/settingsRpc';
import { useBusyAction } from '../ui/busyAction';
import { FormError, LoadFailure } from '../ui/settingsRows';
import {
  allModelProviders,
  connectChoiceKey,
  connectChoices,
  unconnectedProviders,
} from './modelProviderList';
import { ModelProviders } from './modelProviders';
import { createModelRequests } from './modelRequests';
import { useModelsData } from './modelsData';
import { ModelRoleSettings } from './roleGroup';
import { SpaceBotsModel } from './spaceBotsModel';

/** Model settings of the account or of a space. */
export function Models() {
  const { spaceId } = useLocalSearchParams();
  const target = settingsTarget(spaceId);
  // Another space remounts the page, because the space and the requests below are set only once
  // per mount. The account uses an empty key.
  return <ModelSettings key={target.scope === 'space' ? target.spaceId : ''} target={target} />;
}

function ModelSettings({ target }: { target: SettingsTarget }) {
  const { t } = useI18n();
  // The screen keeps the space in which it was opened.
  const [spaceId] = useState(() => (target.scope === 'space' ? target.spaceId : selectedSpaceId()));
  const [requests] = useState(() => createModelRequests(target));
  // The effect does nothing on mount; it returns the cleanup, which drops the open requests when
  // the page goes away.
  useEffect(() => requests.close, [requests]);

  // The account is undefined until the catalog and the connections have loaded too, so the check
  // for it below covers them all.
  const { me, catalog, connections, ...load } = useModelsData(
    spaceId,
    requests.takeReturnFromPicker,
  );
  // Read apart from the models, so the page can show before the bots arrive, with an empty list
  // until then.
  const bots = useServerRead(['bots', spaceId], () => rpcIn(spaceId)('bots/list'));
  const reload = () => Promise.all([load.reload(), bots.reload()]);
  const { error: actionError, setError: setActionError, runAlongside } = useBusyAction();
  const error = actionError ?? load.error;
  if (!me)
    return (
      <SettingsPage>
        {error ? (
          <LoadFailure
            message={error}
            onRetry={() => {
              // Cleared first, because an action error takes precedence over a load error and
              // would stay visible even after a successful retry.
              setActionError(undefined);
              return reload();
            }}
          />
        ) : (
          <ActivityIndicator />
        )}
      </SettingsPage>
    );

  // If no space was given or selected, the one of the loaded account is used.
  const ownSpaceId = spaceId ?? me.spaceId;
  const providers = allModelProviders(catalog);
  const disconnect = ({ provider, id: credentialId }: ModelCredential) =>
    runAlongside(async () => {
      try {
        await settleDeletion(() =>
          settingsRpc(target)('models/disconnect', { provider, credentialId }),
        );
      } finally {
        // Runs after a failure as well, so that the list shows what the server holds and not what
        // the request was meant to do.
        await reload();
      }
    }, t('Could not disconnect this provider'));
  // Offers connected providers too, so that a second connection to the same provider can be added.
  const addProvider = () =>
    requests.openPicker({
      title: t('Add provider'),
      selectedKey: '',
      choices: connectChoices(providers),
      // A choice carries only its key, so the provider is found by building the key of each
      // candidate again. The returned route then replaces the picker with the connection form.
      continueTo({ key }) {
        const provider = providers.find((other) => connectChoiceKey(other) === key);
        return provider && requests.connectRoute(provider, { makeDefault: false });
      },
    });

  // The user ID in the key remounts the settings when the account changes. Only providers without
  // a connection are offered for connecting, and only a change of the main model reloads the page.
  const role = (modelRole: ModelRole, title: string, defaultLabel: string) => (
    <ModelRoleSettings
      key={`${me.userId} ${modelRole}`}
      userId={me.userId}
      spaceId={ownSpaceId}
      scope={target.scope}
      modelRole={modelRole}
      credentials={connections}
      title={title}
      defaultLabel={defaultLabel}
      providers={unconnectedProviders(providers, connections)}
      requests={requests}
      onChanged={modelRole === 'main' ? reload : undefined}
    />
  );
  // Once data is there, an error appears above the settings instead of replacing them as it does
  // before the first load.
  return (
    <SettingsPage>
      {error && <FormError>{error}</FormError>}
      {role('main', t('Main model'), t('Choose a model'))}
      {!me.needsModel && (
        <SpaceBotsModel bots={bots.data ?? []} spaceId={ownSpaceId} onSwitched={reload} />
      )}
      {role('approval', t('Approval model'), t('Choose a model'))}
      {role('computer', t('Computer-use model'), t('Same as main model'))}
      {target.scope === 'account' && (
        <ModelProviders
          catalog={catalog}
          credentials={connections}
          onManage={requests.manage}
          onAdd={addProvider}
          onDisconnect={(connection) => void disconnect(connection)}
        />
      )}
    </SettingsPage>
  );
}
