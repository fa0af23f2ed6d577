import { SIGN_IN_CODE_LENGTH, signInCodeIn } from '@wemblix/client/signIn';
import { useEffect, useEffectEvent, useState } from 'react';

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
  const [sent, setSent] = useState('');
  const canSubmit = !busy && code.length === SIGN_IN_CODE_LENGTH;
  const submit = () => {
    if (!canSubmit) return;
    setSent(code);
    onSubmit(code);
  };
  const type = (text: string) => {
    if (busy) return setCode(signInCodeIn(text));
    // Android may report several digits before it receives the shortened text.
    setCode(signInCodeIn(text, sent));
    // After a lost response, for example, the user may enter the same code again.
    if (!text.includes(sent)) setSent('');
  };
  const submitNewCode = useEffectEvent(submit);
  // An effect, since the code can also be corrected while the previous one is checked.
  useEffect(() => {
    if (canSubmit && code !== sent) submitNewCode();
  }, [canSubmit, code, sent]);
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
        disabled={!canSubmit}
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
