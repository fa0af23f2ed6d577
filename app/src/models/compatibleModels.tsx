/*
 * Lists the known models of a connection as radio rows, each with a switch that enables it as an
 * additional model. The form in the controller's state is the only source of what is chosen: rows,
 * switches and the text field send edits to the controller and show what comes back. A model id
 * that isn't in the list is typed into a field instead.
 */
import {
  currentConnection,
  knownModelIds,
  modelEdit,
  toggleEnabledModelId,
} from '@wemblix/client/models';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { NativeActionButton } from '../ui/actionButton';
import { exactInput, FormField } from '../ui/formField';
import { ListSearchInput, useListSearch } from '../ui/searchField';
import { Checkmark, SettingsGroup, SettingsLabel, SettingsRow } from '../ui/settingsRows';
import { NativeSwitch } from '../ui/switch';
import type { ConnectionProps } from './useModelConnection';

/** Selects the model of the connection, and the other models to enable. */
export function CompatibleModels({ controller, state, busy }: ConnectionProps) {
  const { t } = useI18n();
  const { form, probe } = state;
  const ids = knownModelIds(state);
  // The chosen and the enabled models are passed as selected ids, apart from the ids to search.
  // The id serves as both text and key.
  const { query, setQuery, showSearch, visible } = useListSearch(ids, {
    text: (id) => id,
    id: (id) => id,
    selectedIds: [form.modelId, ...form.enabledModelIds],
  });
  // Decides between list and field. Choosing the last row sets the model id to '', which matches
  // no listed model, so that row disappears and the empty field takes its place. Typing an id that
  // is listed turns it back into a chosen row.
  const isListed = ids.includes(form.modelId);
  // Each change of the model goes through modelEdit, which also gets the form and the current
  // connection. The switches bypass it, since they change only enabledModelIds.
  const choose = (modelId: string) =>
    controller.edit(modelEdit(form, currentConnection(state), modelId));

  return (
    <View style={{ gap: 7 }}>
      <SettingsLabel>{t('Model')}</SettingsLabel>
      {showSearch && <ListSearchInput query={query} setQuery={setQuery} />}
      {ids.length > 0 && (
        <SettingsGroup>
          {visible.map((id) => {
            // The chosen model counts as enabled even if enabledModelIds lacks it, so its switch
            // is on and can't be turned off.
            const isChosen = id === form.modelId;
            return (
              <SettingsRow
                key={id}
                role="radio"
                aria-checked={isChosen}
                accessibilityLabel={id}
                title={id}
                disabled={probe.probing}
                onPress={() => choose(id)}
                leading={<View style={{ width: 16 }}>{isChosen && <Checkmark />}</View>}
                trailing={
                  <NativeSwitch
                    accessibilityLabel={id}
                    value={isChosen || form.enabledModelIds.includes(id)}
                    disabled={busy || isChosen}
                    onValueChange={(on) =>
                      controller.edit({
                        enabledModelIds: toggleEnabledModelId(form.enabledModelIds, id, on),
                      })
                    }
                  />
                }
              />
            );
          })}
          {isListed && (
            <SettingsRow
              key="other"
              role="radio"
              aria-checked={false}
              title={t('Other model…')}
              leading={<View style={{ width: 16 }} />}
              disabled={probe.probing}
              onPress={() => choose('')}
            />
          )}
        </SettingsGroup>
      )}
      {!isListed && (
        <FormField
          {...exactInput}
          accessibilityLabel={t('Model id')}
          placeholder={t('exact-model-id')}
          editable={!busy && !probe.probing}
          value={form.modelId}
          onChangeText={choose}
        />
      )}
      {!isListed && probe.models[0] && (
        <NativeActionButton
          label={t('Use a found model')}
          variant="text"
          fill={false}
          onPress={() => choose(probe.models[0] ?? '')}
        />
      )}
    </View>
  );
}
