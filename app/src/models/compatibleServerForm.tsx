/*
 * Lays out the connection form for a server that the user names by URL. Controls send edits to the
 * shared controller and are drawn again from its state, so the parts need no link to each other.
 * The usual path runs downward: enter the URL, find models, choose one, then enter a key and save.
 * Feedback appears twice, once for the search and once for the connection, each near the controls
 * that cause it.
 */
import {
  addressEdit,
  currentConnection,
  headersRefusal,
  protocolEdit,
  savedHeaderNames,
  selectedModel,
  shownHeaderRows,
} from '@wemblix/client/models';
import { isOllamaCloudBaseUrl, OPENAI_COMPATIBLE_BASE_URL_HINT } from '@wemblix/schema/models';
import { Keyboard, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { NativeActionButton } from '../ui/actionButton';
import { exactInput, FormField } from '../ui/formField';
import { HeaderRowsEditor } from '../ui/headerRowsEditor';
import { MenuPicker } from '../ui/menuPicker';
import { FormError, SettingsFooter, SettingsGroup } from '../ui/settingsRows';
import { CompatibleModels } from './compatibleModels';
import {
  ConnectedRow,
  Disclosure,
  Feedback,
  KeyField,
  LimitField,
  OutputLimitField,
  SaveButton,
} from './connectionParts';
import { ModelAbilities } from './modelAbilities';
import type { ConnectionProps } from './useModelConnection';

/** Connection form for any server with a compatible API. */
export function CompatibleServerForm(connection: ConnectionProps) {
  const { controller, state, busy } = connection;
  const { t } = useI18n();
  const { form } = state;
  // Undefined if nothing is saved yet, which hides the row for disconnecting. The address edit
  // gets it too, along with the form and the new text.
  const saved = currentConnection(state);
  // This service needs no setup help, and ServerKey repeats the check to show its key field at
  // once instead of behind a disclosure.
  const isOllamaCloud = isOllamaCloudBaseUrl(form.baseUrl);
  // Computed from the state on each render, so the message under the header rows disappears as
  // soon as the rows are acceptable.
  const headersError = headersRefusal(state);
  // ServerKey holds the save button as well as the key field, so a selected model with oauth gets
  // neither. The field for the image limit exists only while images are supported; its value lives
  // in the form, not in the field. The limits are edited as text and cut by length: 4 characters
  // allow at most 9999 images.
  return (
    <>
      <View style={{ gap: 12 }}>
        <FormField
          {...exactInput}
          title={t('Server URL')}
          accessibilityLabel={t('OpenAI-compatible server URL')}
          placeholder="http://127.0.0.1:8000/v1"
          inputMode="url"
          editable={!busy}
          value={form.baseUrl}
          onChangeText={(text) => controller.edit(addressEdit(form, saved, text))}
        />
        <NativeActionButton
          label={state.probe.probing ? t('Finding…') : t('Find models')}
          prominence="secondary"
          fill
          disabled={busy || state.probe.probing || !form.baseUrl.trim()}
          onPress={() => {
            // Closes the keyboard first, so that it doesn't cover the models that are found.
            Keyboard.dismiss();
            // The promise is discarded because progress is read from state.probe, which changes
            // the button's label and disables it meanwhile.
            void controller.findModels();
          }}
        />
      </View>
      {!isOllamaCloud && (
        <Disclosure title={t('Setup help')}>
          <SettingsFooter>{t(OPENAI_COMPATIBLE_BASE_URL_HINT)}</SettingsFooter>
        </Disclosure>
      )}
      <SettingsGroup>
        <MenuPicker
          label={t('Protocol')}
          choices={[
            { key: 'chat-completions', label: t('Chat Completions') },
            { key: 'responses', label: t('Responses') },
            { key: 'anthropic-messages', label: t('Anthropic Messages') },
          ]}
          value={form.apiProtocol}
          placeholder={form.apiProtocol}
          disabled={busy}
          onChange={(key) => controller.edit(protocolEdit(form, key as typeof form.apiProtocol))}
        />
      </SettingsGroup>
      <Feedback {...connection} kind="probe" />
      <CompatibleModels {...connection} />
      <Disclosure title={t('Advanced')}>
        <ModelAbilities {...connection} />
        <HeaderRowsEditor
          rows={shownHeaderRows(state)}
          disabled={busy}
          savedValuePlaceholder={({ name }) => savedHeaderNames(state).includes(name)}
          onChange={(headerRows) => controller.edit({ headerRows })}
        />
        {headersError && <FormError>{headersError}</FormError>}
        <LimitField
          title={t('Context limit')}
          value={form.contextWindow}
          maxLength={10}
          busy={busy}
          onChange={(contextWindow) => controller.edit({ contextWindow })}
        />
        <OutputLimitField {...connection} />
        {form.supportsImages && (
          <LimitField
            title={t('Maximum images per request')}
            value={form.maxImagesPerPrompt}
            maxLength={4}
            busy={busy}
            onChange={(maxImagesPerPrompt) => controller.edit({ maxImagesPerPrompt })}
          />
        )}
      </Disclosure>
      {selectedModel(state)?.auth !== 'oauth' && <ServerKey {...connection} />}
      <Feedback {...connection} kind="connection" />
      {saved && <ConnectedRow {...connection} />}
    </>
  );
}

/**
 * Key field and save button belong together here, and the button stays outside the disclosure so
 * that saving is possible without opening it.
 */
function ServerKey(connection: ConnectionProps) {
  const { state, editor } = connection;
  const { t } = useI18n();
  // The field shows only the key in the form, so the placeholder is what tells the user that a key
  // is already saved. Without one the key is optional.
  const placeholder = currentConnection(state)?.hasKey
    ? t('Paste a replacement key')
    : t('Optional');
  // The label needs both checks: the editor is also busy during a disconnection, when the button
  // must keep its normal label.
  return (
    <View style={{ gap: 16 }}>
      {isOllamaCloudBaseUrl(state.form.baseUrl) ? (
        <KeyField {...connection} title={t('API key')} placeholder={t('Ollama API key')} />
      ) : (
        <Disclosure title={t('API key')}>
          <KeyField {...connection} placeholder={placeholder} />
        </Disclosure>
      )}
      <SaveButton
        {...connection}
        label={editor.busy && state.task === 'connection' ? t('Saving…') : t('Save')}
        disabled={!editor.canSave}
      />
    </View>
  );
}
