/*
 * Renders the connection form for a provider of the catalog. The layout depends on whether a
 * connection exists and whether the server has credentials of its own; the fields depend on
 * whether the provider takes a key, a sign-in or gateway IDs. Input goes through the controller
 * into the shared form state and waits there for a save. The output limit has its own save button
 * and its own feedback, apart from the key.
 */
import { currentConnection, gatewayRouting, selectedModel } from '@wemblix/client/models';
import { isCloudflareAiGatewayProvider, isCloudflareModelProvider } from '@wemblix/schema/models';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { exactInput, FormField } from '../ui/formField';
import { SettingsFooter } from '../ui/settingsRows';
import {
  ConnectedRow,
  Disclosure,
  Feedback,
  KeyField,
  OutputLimitField,
  SaveButton,
} from './connectionParts';
import { ModelSignIn } from './signInCard';
import type { ConnectionProps } from './useModelConnection';

/** Connection form for a provider of the catalog, which needs an API key or a sign-in. */
export function ProviderForm(connection: ConnectionProps) {
  const { state } = connection;
  const { t } = useI18n();
  const { me, provider } = state;
  const isConnected = currentConnection(state) !== undefined;
  // A match also proves that the account has loaded, so the note below can read it without a
  // check.
  const usesHostKey = me?.hostCredentialProvider === provider;
  const hostNote = usesHostKey && (
    <SettingsFooter>
      {t("Uses this server's own {source} credentials to access {provider}.", {
        source: me.hostCredentialSource ?? '',
        provider: selectedModel(state)?.providerName ?? provider,
      })}
    </SettingsFooter>
  );
  // Shared by the layouts below, so that feedback appears next to the fields wherever they are
  // placed.
  const access = (
    <>
      <ProviderAccess {...connection} />
      <Feedback {...connection} kind="connection" />
    </>
  );

  // An existing connection comes first, even if the server has credentials too; the note then
  // appears above it. The output limit can be changed only in this layout.
  if (isConnected)
    return (
      <>
        {hostNote}
        <ConnectedRow {...connection} />
        {access}
        <OutputLimit {...connection} />
      </>
    );
  // The server's credentials already give access, so the user's own key is optional and folded
  // away. Without them, the fields show at once.
  return usesHostKey ? (
    <>
      {hostNote}
      <Disclosure title={t('Use your own key')}>{access}</Disclosure>
    </>
  ) : (
    access
  );
}

function ProviderAccess(connection: ConnectionProps) {
  const { state } = connection;
  const { t } = useI18n();
  const selected = selectedModel(state);
  // Any value other than "oauth", even a missing one, means that a key is accepted. With "oauth"
  // and a sign-in, only the sign-in shows; with "oauth" and no sign-in, the footer explains why
  // the provider can't be connected. A Cloudflare provider gets the key section in either case,
  // because its ID fields are there.
  const takesKey = selected?.auth !== 'oauth';
  const isGateway = isCloudflareModelProvider(state.provider);
  return (
    <>
      {selected?.signIn && <ModelSignIn {...connection} />}
      {(takesKey || isGateway) && <KeySection {...connection} />}
      {!takesKey && !selected?.signIn && (
        <SettingsFooter>
          {t(
            'This subscription sign-in is not available in Wemblix yet. Use a deployment credential or choose another provider.',
          )}
        </SettingsFooter>
      )}
    </>
  );
}

function KeySection(connection: ConnectionProps) {
  const { controller, state, editor, busy } = connection;
  const { t } = useI18n();
  const { form, provider } = state;
  const selected = selectedModel(state);
  const saved = currentConnection(state);
  const routing = gatewayRouting(state);
  const label = () => {
    // The task is checked as well, because the editor is also busy while the output limit is
    // saved, and this button must not claim that work.
    if (editor.busy && state.task === 'connection') return t('Saving…');
    // Comes before the key labels, since saving the routing alone neither connects nor replaces a
    // key.
    if (routing.isSavedAlone) return t('Save');
    return saved ? t('Replace API key') : t('Connect API key');
  };
  // Saving needs a key or a changed routing. A key of blanks counts as empty, because it is
  // trimmed first. The key field is offered as an alternative, with "Or" in its title, only if a
  // sign-in exists and nothing is connected yet.
  return (
    <View style={{ gap: 16 }}>
      {isCloudflareModelProvider(provider) && (
        <FormField
          {...exactInput}
          title={t('Account ID')}
          editable={!busy}
          value={form.accountId}
          onChangeText={(accountId) => controller.edit({ accountId })}
        />
      )}
      {isCloudflareAiGatewayProvider(provider) && (
        <FormField
          {...exactInput}
          title={t('Gateway ID')}
          editable={!busy}
          value={form.gatewayId}
          onChangeText={(gatewayId) => controller.edit({ gatewayId })}
        />
      )}
      {selected?.auth !== 'oauth' && (
        <KeyField
          {...connection}
          title={saved || !selected?.signIn ? t('API key') : t('Or connect an API key')}
          placeholder={saved?.hasKey ? t('Paste a replacement key') : 'sk-…'}
        />
      )}
      <SaveButton
        {...connection}
        label={label()}
        prominence={saved ? 'secondary' : 'primary'}
        disabled={!editor.canSave || !(form.apiKey.trim() || routing.isChanged)}
      />
    </View>
  );
}

/**
 * The save button exists only while the limit differs from the saved one, so typing the old value
 * again removes it. Incomplete gateway routing blocks this save too, although its fields are in
 * another section.
 */
function OutputLimit(connection: ConnectionProps) {
  const { controller, state, editor } = connection;
  const { t } = useI18n();
  // Runs through the editor, which supplies the busy state that the label and the other fields
  // react to.
  const save = () => editor.run(() => controller.connect({ settingsOnly: true }));
  return (
    <Disclosure title={t('Advanced')}>
      <OutputLimitField {...connection} />
      {state.form.maxTokens !== state.savedForm.maxTokens && (
        <SaveButton
          {...connection}
          label={editor.busy && state.task === 'limits' ? t('Saving…') : t('Save')}
          prominence="secondary"
          disabled={!gatewayRouting(state).isComplete}
          onPress={save}
        />
      )}
      <Feedback {...connection} kind="limits" />
    </Disclosure>
  );
}
