/*
 * Renders a group of rows for each field of a login, with its label, its value and a switch that
 * hides the value. The parent owns the list: an edit goes up as a function from the current list
 * to a new one. Edits find their field by `id`, whereas refs, focus and requested labels go by
 * position. If `labels` is given, fields can't be renamed, added or removed, but their values and
 * switches still work.
 */
import { type LoginDraftField, loginFieldTraits } from '@wemblix/client/vault';
import { LOGIN_FIELD_LIMIT } from '@wemblix/schema/vault';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { reportsEndOfEditing } from '../ui/endEditing';
import { GlassIconButton } from '../ui/glass';
import { SettingsGroup, SettingsInputRow } from '../ui/settingsRows';
import { SettingsSwitch } from '../ui/switch';
import type { SecretInputs } from './secretSheetClose';

/** One more than the server accepts, which reports an error. A field truncates silently. */
const VALUE_MAX_LENGTH = 4097;
const LABEL_MAX_LENGTH = 64;

type Fields = LoginDraftField[];

/**
 * Takes the highest id plus one, which no field in the list can have: ids 0 and 2 give 3. The
 * length of the list would give 2 here, which is taken. The -1 makes an empty list start at 0.
 */
export const emptyLoginField = (fields: readonly LoginDraftField[]): LoginDraftField => ({
  id: Math.max(-1, ...fields.map(({ id }) => id)) + 1,
  label: '',
  value: '',
  hidden: true,
});

interface LoginFieldsEditorProps {
  fields: Fields;
  /**
   * Receives the current list, so that two edits in a row don't undo each other.
   */
  onChange: (change: (fields: Fields) => Fields) => void;
  /** Labels requested by a bot, by position. The fields are then fixed. */
  labels?: readonly string[];
  editable: boolean;
  /** Refs of the value fields, by position. */
  inputs: SecretInputs;
  onEndEditing: (text: string) => void;
  onSubmit: () => void;
}

/** Edits the fields of a login. */
export function LoginFieldsEditor(props: LoginFieldsEditorProps) {
  const { fields, onChange, labels, editable, inputs, onEndEditing, onSubmit } = props;
  const { t } = useI18n();
  const tokens = useMobileTokens();
  // Replaces only the field with this id and keeps the order. If that field has been removed
  // meanwhile, no other one is changed.
  const change = (id: number, changed: Partial<LoginDraftField>) =>
    onChange((current) =>
      current.map((field) => (field.id === id ? { ...field, ...changed } : field)),
    );

  // The button for removing appears only if there is more than one field, so the last one can't be
  // removed. Adding is offered until the limit is reached.
  return (
    <View style={{ gap: 16 }}>
      {fields.map(({ id, label, value, hidden }, place) => {
        // A requested label comes first, then the field's own. A label of nothing but spaces is
        // empty after trimming and falls back to the general word.
        const name = labels?.[place] ?? (label.trim() || t('Value'));
        // The last field submits the form and closes the keyboard. The others use `submit`, which
        // keeps the keyboard open while the focus moves to the next position.
        const isLast = place === fields.length - 1;
        // Keyed by id: with the position as key, removing a field would pass its native input on
        // to the field after it.
        return (
          <SettingsGroup key={id}>
            {!labels && (
              <SettingsInputRow
                accessibilityLabel={t('Label')}
                placeholder={t('Label')}
                textContentType="none"
                autoComplete="off"
                autoCorrect={false}
                maxLength={LABEL_MAX_LENGTH}
                editable={editable}
                value={label}
                onChangeText={(typed) => change(id, { label: typed })}
                trailing={
                  fields.length > 1 && (
                    <GlassIconButton
                      android="remove-circle-outline"
                      accessibilityLabel={t('Remove')}
                      of={name}
                      color={tokens.destructive}
                      disabled={!editable}
                      onPress={() => onChange((current) => current.filter((it) => it.id !== id))}
                    />
                  )
                }
              />
            )}
            <SettingsInputRow
              ref={inputs.at(place)}
              {...loginFieldTraits(hidden)}
              {...reportsEndOfEditing(onEndEditing)}
              accessibilityLabel={name}
              placeholder={name}
              secureTextEntry={hidden}
              autoCapitalize="none"
              autoCorrect={false}
              maxLength={VALUE_MAX_LENGTH}
              editable={editable}
              returnKeyType={isLast ? 'done' : 'next'}
              submitBehavior={isLast ? 'blurAndSubmit' : 'submit'}
              onSubmitEditing={isLast ? onSubmit : () => inputs.focus(place + 1)}
              value={value}
              onChangeText={(typed) => change(id, { value: typed })}
            />
            <SettingsSwitch
              label={t('Hidden')}
              of={name}
              value={hidden}
              disabled={!editable}
              onChange={(isHidden) => change(id, { hidden: isHidden })}
            />
          </SettingsGroup>
        );
      })}
      {!labels && fields.length < LOGIN_FIELD_LIMIT && (
        <NativeActionButton
          label={t('Add field')}
          icon={{ android: 'add' }}
          prominence="secondary"
          fill={false}
          disabled={!editable}
          onPress={() => onChange((current) => [...current, emptyLoginField(current)])}
        />
      )}
    </View>
  );
}
