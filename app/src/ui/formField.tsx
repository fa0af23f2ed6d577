import { useId } from 'react';
import type { TextInputProps } from 'react-native';

import { focusNextField } from './nextField';
import { SettingsGroup, SettingsInputRow, type SettingsInputRowProps } from './settingsRows';

interface FormFieldProps extends SettingsInputRowProps {
  /** Shown above the field; omit it if a heading has the same text. */
  title?: string;
}

/** A field in a card of its own. The title is its name, unless it has an accessibility label. */
export function FormField({ title, ...input }: FormFieldProps) {
  const titleId = useId();
  return (
    <SettingsGroup label={title} labelId={titleId}>
      <SettingsInputRow
        // Unlike a label, Android reads it even if the field has a text or a placeholder.
        aria-labelledby={input.accessibilityLabel ? undefined : title && titleId}
        {...input}
      />
    </SettingsGroup>
  );
}

/** Disables autocorrection for names and addresses. */
export const exactInput = {
  autoCapitalize: 'none',
  autoCorrect: false,
  autoComplete: 'off',
} as const satisfies TextInputProps;

/** The return key leads to the next field. */
export const leadsToNextField = {
  returnKeyType: 'next',
  submitBehavior: 'submit',
  onSubmitEditing: focusNextField,
} as const satisfies TextInputProps;
