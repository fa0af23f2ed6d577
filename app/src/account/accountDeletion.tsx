import type { AccountSecurity } from '@wemblix/schema/account';
import { useNavigation } from 'expo-router';
import { type ReactNode, useState } from 'react';

import { useI18n } from '../appearance/language';
import { showAlert } from '../platform/alerts';
import {
  deleteAccount,
  fetchAccountSecurity,
  requestAccountDeletionCode,
} from '../server/signInRequests';
import { forgetSignedIn } from '../session/fileNamespace';
import { captureUser } from '../session/requestScope';
import { returnRecord } from '../session/returnRecord';
import { loadSessionToken } from '../session/sessionToken';
import { continueWithSso } from '../signIn/singleSignOn';
import { LEAVING, NO_ALERT, useBusyAction } from '../ui/busyAction';
import { AccountDeletionDialog, type DeletionProof } from './accountDeletionDialog';
import { leaveAccount } from './leaveAccount';

interface AccountDeletionOptions {
  /** Called whenever the flow loads the account's security settings. */
  onSecurity?: (security: AccountSecurity) => void;
}

interface AccountDeletion {
  /** Starts the deletion by asking the user for a proof of identity. */
  request: () => void;
  /** Runs another task that shares `pending` and `error`. */
  run: (task: () => Promise<unknown>) => void;
  pending: boolean;
  /** Undefined while the dialog is open, which shows the error itself. */
  error: string | undefined;
  dialog: ReactNode;
}

/** Set while a mailed code is valid. Android may end the app while the user reads it. */
const sentCodeRecord = returnRecord<boolean>('deletion code');

/** Deletes the account after the user has proven their identity. */
export function useAccountDeletion({ onSecurity }: AccountDeletionOptions = {}): AccountDeletion {
  const { t } = useI18n();
  const navigation = useNavigation();
  const { busy: pending, error, setError, run } = useBusyAction();
  const [proof, setProof] = useState<DeletionProof>();
  const change = (changes: Partial<DeletionProof>) =>
    setProof((open) => open && { ...open, ...changes });
  const step = (task: () => Promise<unknown>) => run(task, t('Could not continue'), NO_ALERT);

  const readSecurity = async () => {
    const security = await fetchAccountSecurity();
    onSecurity?.(security);
    return security;
  };

  const request = () =>
    step(async () => {
      const [security, isCodeSent = false] = await Promise.all([
        readSecurity(),
        sentCodeRecord.load(),
      ]);
      // The dialog would cover the screen that the user has opened meanwhile.
      if (!navigation.isFocused()) return;
      setProof({ security, isFresh: security.freshOidcAuth, isCodeSent, draft: '' });
    });

  /** Returns the proof to send, or undefined if the account now requires a different one. */
  const currentProof = async ({ security, isCodeSent, draft }: DeletionProof) => {
    if (security.hasPassword) return { password: draft };
    const latest = await readSecurity();
    change({ security: latest, isFresh: latest.freshOidcAuth });
    const code = (isCodeSent && draft.trim()) || undefined;
    if (!latest.hasPassword) return latest.freshOidcAuth || code ? { code } : undefined;
    // The typed code is not a password.
    change({ draft: '' });
    return undefined;
  };

  /** Resolves to false if the proof isn't sufficient. */
  const deleteWith = async (given: DeletionProof, isSameUser: () => boolean) => {
    const accepted = await currentProof(given);
    if (!accepted) return false;
    // Never delete the account of somebody who has signed in meanwhile.
    if (!isSameUser()) throw new Error(t('Could not delete account'));
    await deleteAccount(accepted.password, accepted.code);
    return true;
  };

  const submit = (given: DeletionProof) =>
    run(async () => {
      const isSameUser = captureUser();
      const isDeleted = await deleteWith(given, isSameUser).catch(async (error) => {
        // The sign-in form has replaced this screen, and errors of an ended session aren't shown.
        // The account may be gone: the response to an earlier attempt may have been lost.
        if (!isSameUser() && !(await loadSessionToken())) void showAlert(t('Your session expired'));
        throw error;
      });
      if (!isDeleted) return;
      setProof(undefined);
      await forgetSignedIn();
      await leaveAccount('/sign-in');
      return LEAVING;
    }, t('Could not delete account'));

  const close = () => {
    if (pending) return;
    setProof(undefined);
    setError(undefined);
  };

  return {
    request,
    run: step,
    pending,
    error: proof ? undefined : error,
    dialog: proof && (
      <AccountDeletionDialog
        proof={proof}
        pending={pending}
        error={error}
        onChangeDraft={(draft) => {
          change({ draft });
          setError(undefined);
        }}
        onSignInAgain={() =>
          step(async () => change({ isFresh: await continueWithSso('reauthenticate') }))
        }
        onSendCode={() =>
          step(async () => {
            await requestAccountDeletionCode();
            change({ isCodeSent: true });
            void sentCodeRecord.save(true);
          })
        }
        onSubmit={() => submit(proof)}
        onClose={close}
      />
    ),
  };
}
