import { SIGN_IN_CODE_LENGTH, signInCodeIn } from '@wemblix/client/signIn';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { NativeActionButton } from '../ui/actionButton';
import { FormError, SettingsGroup, SettingsInputRow } from '../ui/settingsRows';

interface CodeStepProps {
  busy: boolean;
  error?: string;
  onSubmit: (code: string) => void;
  onBack: () => void;
}

/** Form for the code sent by e-mail. Submits as soon as the code is complete. */
export function CodeStep({ busy, error, onSubmit, onBack }: CodeStepProps) {
  const { t } = useI18n();
  const [code, setCode] = useState('');
  const isComplete = code.length === SIGN_IN_CODE_LENGTH;
  const submit = () => {
    if (isComplete) onSubmit(code);
  };
  const type = (text: string) => {
    const typed = signInCodeIn(text);
    setCode(typed);
    if (typed !== code && typed.length === SIGN_IN_CODE_LENGTH) onSubmit(typed);
  };
  return (
    <>
      <SettingsGroup>
        <SettingsInputRow
          accessibilityLabel={t('Code')}
          placeholder={t('Code')}
          autoFocus
          // No `maxLength`: it would truncate a pasted code before its spaces are removed.
          autoComplete="one-time-code"
          keyboardType="number-pad"
          value={code}
          onChangeText={type}
          onSubmitEditing={submit}
        />
      </SettingsGroup>
      {error && <FormError>{error}</FormError>}
      <NativeActionButton
        label={busy ? t('Working…') : t('Continue')}
        disabled={busy || !isComplete}
        onPress={submit}
      />
      <NativeActionButton
        label={t('Back')}
        prominence="quiet"
        disabled={busy}
        onPress={onBack}
        style={{ alignSelf: 'center' }}
      />
    </>
  );
}
