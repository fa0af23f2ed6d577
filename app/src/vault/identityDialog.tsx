/*
 * Lets a screen run an operation that the server may refuse until the user has proved who they
 * are. `runWithIdentityConfirmation` gets the operation and a way to confirm, for which
 * `confirmIdentityOnDevice` receives this device's requests, alerts and dialog. Each question for
 * a password or code is a prompt with an open promise, and `answer` settles it, whether the user
 * replies, the screen loses focus or another question takes over. Null means that the user or the
 * screen has given up.
 */
import { errorText } from '@wemblix/client/server';
import {
  confirmIdentityOnDevice,
  type IdentityAnswer,
  type IdentityMethod,
  type IdentityPromptKind,
  NEW_CODE,
} from '@wemblix/client/vault';
import { t as translate } from '@wemblix/i18n';
import { runWithIdentityConfirmation } from '@wemblix/schema/account';
import { useFocusEffect } from 'expo-router';
import { type ReactNode, useCallback, useRef, useState } from 'react';
import type { TextInputProps } from 'react-native';

import { useI18n } from '../appearance/language';
import { askInAlert } from '../platform/alerts';
import {
  confirmIdentity,
  fetchAccountSecurity,
  requestIdentityCode,
} from '../server/signInRequests';
import { returnRecord } from '../session/returnRecord';
import { HAS_EXTERNAL_SIGN_IN } from '../signIn/externalSignIn';
import { continueWithSso } from '../signIn/singleSignOn';
import { useOfflineError } from '../ui/offlineError';
import { TextFieldDialog } from '../ui/textFieldDialog';

interface IdentityPrompt {
  id: number;
  kind: IdentityPromptKind;
  error?: string;
  /**
   * Settles the promise returned by `ask`. Call it through `answer`, which also removes the
   * dialog.
   */
  resolve: (answer: IdentityAnswer) => void;
}

interface IdentityConfirmation {
  /**
   * Runs an operation. If the server requires a confirmation of the user's identity, requests it
   * and retries the operation, unless the result is no longer wanted.
   */
  withIdentityConfirmation: <Result>(
    operation: () => Promise<Result>,
    isWanted: () => boolean,
  ) => Promise<Result>;
  /** Must be rendered as the last element of the screen. */
  identityDialog: ReactNode;
}

/** Set while a mailed code is valid. Android may end the app while the user reads it. */
const sentCodeRecord = returnRecord<boolean>('identity code');

/** Confirms the user's identity when the server requires it. Leaving the screen cancels this. */
export function useIdentityConfirmation(): IdentityConfirmation {
  const [prompt, setPrompt] = useState<IdentityPrompt>();
  // The same prompt as in the state, which is there for rendering. Reading it from a ref keeps
  // `answer` stable: if `answer` changed with each prompt, the focus effect below would run its
  // cleanup and cancel the question that has just appeared.
  const pending = useRef<IdentityPrompt>(undefined);
  const lastId = useRef(0);
  const show = useCallback((next: IdentityPrompt | undefined) => {
    pending.current = next;
    setPrompt(next);
  }, []);
  const answer = useCallback(
    (given: IdentityAnswer) => {
      // The prompt is taken away before it is resolved, so a second answer finds nothing pending
      // and has no effect.
      const answered = pending.current;
      show(undefined);
      answered?.resolve(given);
    },
    [show],
  );
  // Consists of a cleanup only, which runs on blur and on unmount. Without it, the operation would
  // wait forever for an answer.
  useFocusEffect(useCallback(() => () => answer(null), [answer]));
  // The copy keeps `id` and `resolve`, so the dialog stays mounted with its typed text and the
  // promise remains open.
  useOfflineError(prompt?.error, () => prompt && show({ ...prompt, error: undefined }));

  const confirm = (isWanted: () => boolean) =>
    confirmIdentityOnDevice({
      fetchAccountSecurity: loadSecurity,
      async confirmIdentity(proof) {
        // If this throws, the record stays, as the mailed code can still be used for another
        // attempt.
        await confirmIdentity(proof);
        void sentCodeRecord.forget();
      },
      async requestIdentityCode() {
        await requestIdentityCode();
        void sentCodeRecord.save(true);
      },
      hasIdentityCode: async () => (await sentCodeRecord.load()) === true,
      reauthenticate: () => continueWithSso('reauthenticate'),
      // `isWanted` is checked again before each question, because the user may have moved on
      // during the requests before it.
      choose: async (methods) => (isWanted() ? chooseMethod(methods) : null),
      ask: (kind, error) => {
        // Only one question can be open. An earlier one gets null here, as its promise would never
        // settle once `pending` is overwritten.
        answer(null);
        if (!isWanted()) return Promise.resolve(null);
        // The id becomes the key of the dialog. If question 1 is answered with a wrong password,
        // question 2 mounts a new dialog with an empty field and the error.
        lastId.current += 1;
        const id = lastId.current;
        return new Promise((resolve) => show({ id, kind, error, resolve }));
      },
      errorText: (error) => errorText(error, translate('Could not continue')),
    });
  return {
    withIdentityConfirmation: (operation, isWanted) =>
      runWithIdentityConfirmation(operation, () => confirm(isWanted)),
    identityDialog: prompt && (
      <IdentityDialog
        key={prompt.id}
        {...prompt}
        onAnswer={(given) => {
          // The mail may not have arrived, so the next attempt must send another one.
          if (given === null) void sentCodeRecord.forget();
          answer(given);
        }}
      />
    ),
  };
}

/** Omits single sign-on if the app can't sign in through a browser. */
const loadSecurity = async () => {
  const security = await fetchAccountSecurity();
  return HAS_EXTERNAL_SIGN_IN ? security : { ...security, sso: null };
};

const chooseMethod = (methods: readonly IdentityMethod[]): Promise<IdentityMethod | null> => {
  const buttons = methods.map((answer) => ({
    answer,
    text: answer === 'sso' ? translate('Sign in again') : translate('Email me a code'),
  }));
  const cancel = { text: translate('Cancel'), answer: null, style: 'cancel' } as const;
  // Cancel resolves to null, the same answer that `choose` gives when the result is no longer
  // wanted.
  return askInAlert<IdentityMethod | null>({
    title: translate("Confirm it's you"),
    buttons: [...buttons, cancel] as [typeof cancel],
  });
};

/**
 * Hints for the keyboard and for autofill, so that a password manager or a received code can fill
 * the field.
 */
const INPUTS: Record<IdentityPromptKind, TextInputProps> = {
  password: {
    secureTextEntry: true,
    autoCapitalize: 'none',
    autoComplete: 'current-password',
    textContentType: 'password',
  },
  code: {
    keyboardType: 'number-pad',
    autoComplete: 'one-time-code',
    textContentType: 'oneTimeCode',
  },
};

interface IdentityDialogProps extends Pick<IdentityPrompt, 'kind' | 'error'> {
  /**
   * Receives the typed text, `NEW_CODE` to have another code mailed, or null if the dialog is
   * closed.
   */
  onAnswer: (answer: IdentityAnswer) => void;
}

/** Each answer closes the dialog, which discards the typed text. */
function IdentityDialog({ kind, error, onAnswer }: IdentityDialogProps) {
  const { t } = useI18n();
  const [text, setText] = useState('');
  return (
    <TextFieldDialog
      title={t("Confirm it's you")}
      label={kind === 'code' ? t('Code') : t('Password')}
      submitLabel={t('Continue')}
      value={text}
      error={error}
      saving={false}
      input={INPUTS[kind]}
      extraAction={
        kind === 'code'
          ? { label: t('Email me a code'), onPress: () => onAnswer(NEW_CODE) }
          : undefined
      }
      onChange={setText}
      onSubmit={onAnswer}
      onClose={() => onAnswer(null)}
    />
  );
}
