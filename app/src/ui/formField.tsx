import type { TextInputProps } from 'react-native';

import { SettingsGroup, SettingsInputRow, type SettingsInputRowProps } from './settingsRows';

interface FormFieldProps extends SettingsInputRowProps {
  /** Shown above the field; omit it if a heading has the same text. */
  title?: string;
}

/** A field in a card of its own. The title is its default accessibility label. */
export const FormField = ({ title, accessibilityLabel = title, ...input }: FormFieldProps) => (
  <SettingsGroup label={title}>
    <SettingsInputRow accessibilityLabel={accessibilityLabel} {...input} />
  </SettingsGroup>
);

/** Disables autocorrection for names and addresses. */
export const exactInput = {
  autoCapitalize: 'none',
  autoCorrect: false,
  autoComplete: 'off',
} as const satisfies TextInputProps;
