/*
 * Renders the confirmation dialog for deleting the account and decides whether the identity proof
 * given so far is enough to submit. The dialog keeps no state of its own: the owner passes in the
 * proof, the pending flag and the error, and typing or pressing goes back through the callbacks.
 * An account with a password gets a password field; without one, the security data decides whether
 * a new sign-in, an e-mailed code or both are offered.
 */
import { typeScale } from '@wemblix/client/appearance';
import type { MessageKey } from '@wemblix/i18n';
import type { AccountSecurity } from '@wemblix/schema/account';
import { Text, type TextInputProps } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { HAS_EXTERNAL_SIGN_IN } from '../signIn/externalSignIn';
import { NativeActionButton } from '../ui/actionButton';
import { Dialog, DialogAction, DialogActions, DialogError, DialogField } from '../ui/dialogParts';

/** Proof of identity: a password, a recent single sign-on or a code sent by e-mail. */
export interface DeletionProof {
  security: AccountSecurity;
  isFresh: boolean;
  isCodeSent: boolean;
  draft: string;
}

/**
 * The password is compared untrimmed because spaces can belong to it, while a code made of spaces
 * doesn't count. With a password set, a recent sign-in doesn't help: an empty draft gives false
 * even if isFresh is true. Without one, isCodeSent true and a draft of " 123 " gives true.
 */
function isProven({ security, isFresh, isCodeSent, draft }: DeletionProof): boolean {
  if (security.hasPassword) return draft !== '';
  return isFresh || (isCodeSent && draft.trim() !== '');
}

interface AccountDeletionDialogProps {
  proof: DeletionProof;
  pending: boolean;
  error: string | undefined;
  onChangeDraft: (draft: string) => void;
  onSignInAgain: () => void;
  onSendCode: () => void;
  onSubmit: () => void;
  onClose: () => void;
}

export function AccountDeletionDialog(props: AccountDeletionDialogProps) {
  const { proof, pending, error, onChangeDraft, onSubmit, onClose } = props;
  const { security, isCodeSent } = proof;
  const { t } = useI18n();
  const tokens = useMobileTokens();
  const title = t('Delete your account?');
  // Shared by the Delete button and the keyboard's submit key, so a request in progress blocks
  // both.
  const canSubmit = !pending && isProven(proof);
  // Both constants are declared further down, which works because they are read while rendering,
  // after the module has loaded.
  const field = security.hasPassword ? passwordField : codeField;
  return (
    <Dialog title={title} onClose={onClose}>
      <Text style={[typeScale.secondary, { color: tokens.mutedForeground }]}>
        {t(
          'This permanently deletes your account, bots, conversations, memories, files, and saved connections. This cannot be undone.',
        )}
      </Text>
      {!security.hasPassword && security.sso && HAS_EXTERNAL_SIGN_IN && (
        <NativeActionButton
          label={t('Sign in again')}
          prominence="secondary"
          fill
          disabled={pending}
          onPress={props.onSignInAgain}
        />
      )}
      {!security.hasPassword && security.emailDeletion && (
        <NativeActionButton
          label={t('Send deletion code')}
          prominence="secondary"
          fill
          disabled={pending}
          onPress={props.onSendCode}
        />
      )}
      {(security.hasPassword || isCodeSent) && (
        <DialogField
          // Remounts for another kind of proof, to update the keyboard and autofill.
          key={field.label}
          {...field.input}
          label={t(field.label)}
          hasError={error !== undefined}
          autoCapitalize="none"
          autoCorrect={false}
          editable={!pending}
          selectTextOnFocus={error !== undefined}
          value={proof.draft}
          onChangeText={onChangeDraft}
          onSubmitEditing={() => {
            // Submitting from the keyboard doesn't pass through the disabled button, so the
            // condition is needed here too.
            if (canSubmit) onSubmit();
          }}
        />
      )}
      {error && <DialogError>{error}</DialogError>}
      <DialogActions>
        <DialogAction label={t('Cancel')} disabled={pending} onPress={onClose} />
        <DialogAction label={t('Delete')} destructive disabled={!canSubmit} onPress={onSubmit} />
      </DialogActions>
    </Dialog>
  );
}

/**
 * The label also serves as the React key of the field, so the two kinds need different labels for
 * the remount to happen.
 */
interface ProofField {
  label: MessageKey;
  input: TextInputProps;
}

const passwordField: ProofField = {
  label: 'Current password',
  input: { secureTextEntry: true, autoComplete: 'current-password' },
};
const codeField: ProofField = {
  label: 'Deletion code',
  input: { autoComplete: 'one-time-code' },
};
