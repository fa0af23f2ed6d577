/*
 * Fills the general text field dialog with the wording and input settings for a name. The caller
 * owns the draft: each edit goes out through `onChange` and must come back as `draft`.
 */
import { wordFor } from '@wemblix/i18n';

import { useI18n } from '../appearance/language';
import { TextFieldDialog } from './textFieldDialog';

export interface NameDialogProps {
  draft: string;
  error?: string | null;
  saving: boolean;
  onChange: (text: string) => void;
  onSave: (text: string) => void;
  onClose: () => void;
}

/**
 * Enforced by the input while typing; `onSave` doesn't check it again.
 */
export const NAME_MAX_LENGTH = 80;

export function PlainNameDialog({ draft, onSave, ...dialog }: NameDialogProps) {
  const { t, locale } = useI18n();
  return (
    <TextFieldDialog
      {...dialog}
      title={t('Edit name')}
      label={wordFor('nameOfPerson', locale)}
      submitLabel={t('Save')}
      value={draft}
      onSubmit={onSave}
      input={{ autoComplete: 'name', maxLength: NAME_MAX_LENGTH, selectTextOnFocus: true }}
    />
  );
}
