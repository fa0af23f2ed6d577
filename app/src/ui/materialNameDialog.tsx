/*
 * Shows the dialog for editing a name with Compose's alert dialog and text field. The parent owns
 * the draft, the error and the saving flag, while the text being edited is in native state. Each
 * edit is reported through `onChange`, so that the parent's draft follows the field and the Save
 * button can be enabled by it. Saving is possible with the button or with the keyboard's Done key,
 * and both hand over the text of the field itself.
 */
import {
  AlertDialog,
  Host,
  OutlinedTextField,
  Text,
  TextButton,
  useNativeState,
} from '@expo/ui/jetpack-compose';
import { wordFor } from '@wemblix/i18n';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { useSaidAloud } from '../platform/announce';
import { NAME_MAX_LENGTH, type NameDialogProps } from './plainNameDialog';

export function MaterialNameDialog(props: NameDialogProps) {
  const { draft, error, saving, onChange, onSave, onClose } = props;
  const { t, locale } = useI18n();
  const { appearance, tokens } = useTheme();
  // The error also appears below the field, but is announced here for those who can't see it.
  useSaidAloud(error);
  const text = useNativeState(draft);
  // Selects the whole name at the start, so that typing replaces it: for a draft of four
  // characters, the selection goes from 0 to 4.
  const selection = useNativeState({ start: 0, end: draft.length });
  // Refuses a second save while one is running, and names of only spaces. Trimming is just for
  // this check: `onSave` gets the name with any spaces around it.
  const canSave = (name: string) => !saving && name.trim() !== '';
  // Shared by both buttons, so that they look the same when enabled and when disabled.
  const buttonColors = {
    contentColor: tokens.foreground,
    disabledContentColor: tokens.mutedForeground,
  };

  // Takes no space in the layout, since the dialog is drawn in front of the screen.
  return (
    <Host
      colorScheme={appearance}
      seedColor={tokens.primary}
      useViewportSizeMeasurement
      style={{ position: 'absolute', width: 0, height: 0 }}
    >
      <AlertDialog
        colors={{ containerColor: tokens.card, titleContentColor: tokens.foreground }}
        onDismissRequest={onClose}
      >
        <AlertDialog.Title>
          <Text style={{ typography: 'headlineSmall' }}>{t('Edit name')}</Text>
        </AlertDialog.Title>
        <AlertDialog.Text>
          <OutlinedTextField
            value={text}
            selection={selection}
            autoFocus
            singleLine
            enabled={!saving}
            isError={Boolean(error)}
            maxLength={NAME_MAX_LENGTH}
            keyboardOptions={{ capitalization: 'words', imeAction: 'done' }}
            keyboardActions={{
              onDone: (name) => {
                // The Done key is independent of the Save button, so its `enabled` has no effect
                // here and the check is repeated with the text that the key reports.
                if (canSave(name)) onSave(name);
              },
            }}
            onValueChange={onChange}
            textSelectionColors={{
              handleColor: tokens.foreground,
              backgroundColor: `${tokens.foreground}33`,
            }}
            colors={{
              focusedTextColor: tokens.foreground,
              unfocusedTextColor: tokens.foreground,
              errorTextColor: tokens.foreground,
              cursorColor: tokens.foreground,
              focusedIndicatorColor: tokens.foreground,
              focusedLabelColor: tokens.foreground,
              unfocusedIndicatorColor: tokens.mutedForeground,
              unfocusedLabelColor: tokens.mutedForeground,
              errorIndicatorColor: tokens.destructive,
              errorLabelColor: tokens.destructive,
              errorSupportingTextColor: tokens.destructive,
              errorCursorColor: tokens.destructive,
            }}
          >
            <OutlinedTextField.Label>
              <Text>{wordFor('nameOfPerson', locale)}</Text>
            </OutlinedTextField.Label>
            {error && (
              <OutlinedTextField.SupportingText>
                <Text>{error}</Text>
              </OutlinedTextField.SupportingText>
            )}
          </OutlinedTextField>
        </AlertDialog.Text>
        <AlertDialog.ConfirmButton>
          <TextButton
            enabled={canSave(draft)}
            colors={buttonColors}
            onClick={() => onSave(text.get())}
          >
            <Text>{t('Save')}</Text>
          </TextButton>
        </AlertDialog.ConfirmButton>
        <AlertDialog.DismissButton>
          <TextButton enabled={!saving} colors={buttonColors} onClick={onClose}>
            <Text>{t('Cancel')}</Text>
          </TextButton>
        </AlertDialog.DismissButton>
      </AlertDialog>
    </Host>
  );
}
