/*
 * Builds a dialog around a single text field whose text, error and saving state all belong to the
 * caller. Typing goes out through `onChange`, and both the keyboard and the submit button pass the
 * current `value` to `onSubmit`.
 */
import type { TextInputProps } from 'react-native';

import { useI18n } from '../appearance/language';
import { Dialog, DialogAction, DialogActions, DialogError, DialogField } from './dialogParts';

interface TextFieldDialogProps {
  title: string;
  /** Label of the field. */
  label: string;
  submitLabel: string;
  value: string;
  error?: string | null;
  saving: boolean;
  /** Further props of the field. */
  input?: Omit<TextInputProps, 'value' | 'onChangeText' | 'onSubmitEditing' | 'style'>;
  extraAction?: { label: string; onPress: () => void };
  onChange: (text: string) => void;
  onSubmit: (text: string) => void;
  onClose: () => void;
}

/** Dialog with one text field. Open while mounted. */
export function TextFieldDialog(props: TextFieldDialogProps) {
  const { title, label, submitLabel, value, error, saving, extraAction } = props;
  const { onChange, onSubmit, onClose } = props;
  const { t } = useI18n();
  // Trimming serves only this check: '  ' can't be submitted, but ' a ' is passed on with its
  // spaces.
  const canSubmit = !saving && value.trim() !== '';
  // The order of the field's props matters: `input` may override `editable`, but not the value or
  // the handlers after it.
  return (
    <Dialog title={title} onClose={onClose}>
      <DialogField
        label={label}
        hasError={Boolean(error)}
        editable={!saving}
        {...props.input}
        value={value}
        onChangeText={onChange}
        onSubmitEditing={() => {
          // The keyboard's submit key doesn't go through the button, so its disabled state
          // wouldn't stop an empty text or a second submit while saving.
          if (canSubmit) onSubmit(value);
        }}
      />
      {error && <DialogError>{error}</DialogError>}
      <DialogActions>
        <DialogAction label={t('Cancel')} disabled={saving} onPress={onClose} />
        {extraAction && <DialogAction {...extraAction} disabled={saving} />}
        <DialogAction label={submitLabel} disabled={!canSubmit} onPress={() => onSubmit(value)} />
      </DialogActions>
    </Dialog>
  );
}
