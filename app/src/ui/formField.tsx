import type { TextInputProps } from 'react-native';

import { SettingsGroup, SettingsInputRow, type SettingsInputRowProps } from './settingsRows';

interface FormFieldProps extends SettingsInputRowProps {
  /** Above the field; left out where a heading says it already. */
  title?: string;
}

/** A field in a card of its own. Screen readers call it by its title, if by nothing else. */
export const FormField = ({ title, accessibilityLabel = title, ...input }: FormFieldProps) => (
  <SettingsGroup label={title}>
    <SettingsInputRow accessibilityLabel={accessibilityLabel} {...input} />
  </SettingsGroup>
);

/** For names and addresses that no keyboard should improve. */
export const exactInput = {
  autoCapitalize: 'none',
  autoCorrect: false,
  autoComplete: 'off',
} as const satisfies TextInputProps;
