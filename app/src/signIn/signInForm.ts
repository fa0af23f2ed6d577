import { credentialIssue, credentialIssueText } from '@wemblix/client/server';
import { newAccountName, suggestEmailCorrection } from '@wemblix/client/signIn';
import { t } from '@wemblix/i18n';
import type { AuthCapabilities } from '@wemblix/schema/account';
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';

import {
  requestPasswordReset,
  sendSignInCode,
  signIn,
  signInWithCode,
  signUp,
} from '../server/signInRequests';
import { returnRecord } from '../session/returnRecord';
import { currentApiBase, subscribeApiBase } from '../session/serverAddress';
import { useBusyAction } from '../ui/busyAction';
import { openApp } from './openApp';
import { useSignInOptions } from './signInOptions';
import type { AuthMode } from './signInRoutes';

/** "forgot" requests a link for resetting the password. */
type SignInMode = AuthMode | 'forgot';

export interface Credentials {
  name: string;
  email: string;
  password: string;
}

const NOTHING_TYPED: Credentials = { name: '', email: '', password: '' };

interface SentCode {
  mode: AuthMode;
  name: string;
  email: string;
}

/** The user has to leave the app to read the code. */
const sentCodeRecord = returnRecord<SentCode>('sign-in code');

export function useSignInForm(initialMode: AuthMode) {
  const server = useSyncExternalStore(subscribeApiBase, currentApiBase);
  const options = useSignInOptions();
  const { capabilities } = options;
  const { busy, error, setError, run } = useBusyAction();
  const [mode, setMode] = useState<SignInMode>(initialMode);
  const [credentials, setCredentials] = useState(NOTHING_TYPED);
  const { name, email, password } = credentials;
  const [sentPassword, setSentPassword] = useState<string>();
  const [isLinkSent, setLinkSent] = useState(false);
  /** The code is only valid for this address, even if the user types another one meanwhile. */
  const [codeSentTo, setCodeSentTo] = useState<string>();
  const [showsSuggestion, setShowsSuggestion] = useState(false);
  const [offeredFor, setOfferedFor] = useState<string>();

  // An error or a code of the previous server doesn't apply to the new one.
  useEffect(
    () =>
      subscribeApiBase(() => {
        setError(undefined);
        setCodeSentTo(undefined);
      }),
    [setError],
  );

  const takesCodes = capabilities?.emailCode === true && mode !== 'forgot';
  const sendsCode = takesCodes && password === '';
  const suggestion = mode === 'up' ? suggestEmailCorrection(email) : undefined;

  /** Incremented when the user switches to another form, which must not show a late response. */
  const switches = useRef(0);
  const runTask = (task: (isShown: () => boolean) => Promise<unknown>) => {
    const form = switches.current;
    const isShown = () => switches.current === form && currentApiBase() === server;
    return run(async () => {
      try {
        return await task(isShown);
      } catch (failure) {
        if (isShown()) throw failure;
      }
    }, t('Could not continue'));
  };

  const awaitCode = useEffectEvent((sent: SentCode) => {
    if (credentials !== NOTHING_TYPED || switches.current > 0) return;
    setMode(sent.mode);
    setCredentials({ ...NOTHING_TYPED, name: sent.name, email: sent.email });
    setCodeSentTo(sent.email);
  });
  useEffect(() => {
    void sentCodeRecord.load().then((sent) => sent && awaitCode(sent));
  }, []);

  const sendForm = async (by: AuthCapabilities, isShown: () => boolean) => {
    const to = email.trim();
    if (mode === 'forgot') {
      if (!by.passwordReset || !by.resetUrl)
        throw new Error(t('Password recovery is not configured for this server'));
      await requestPasswordReset(to, by.resetUrl);
    } else if (sendsCode) {
      // Before the request, since the user may look for the mail at once.
      void sentCodeRecord.save({ mode, name, email: to });
      await sendSignInCode(to).catch((failure) => {
        void sentCodeRecord.forget();
        throw failure;
      });
      if (isShown()) setCodeSentTo(to);
      return;
    } else {
      setSentPassword(password);
      const { verificationRequired } =
        mode === 'in'
          ? await signIn(to, password)
          : await signUp(to, password, newAccountName(name, to));
      if (!verificationRequired) return openApp();
    }
    if (isShown()) setLinkSent(true);
  };

  return {
    options,
    busy,
    error,
    mode,
    credentials,
    /** False once the user has typed another password. */
    isPasswordRejected: error !== undefined && password === sentPassword,
    /** A link was sent, for a new password or to verify the address. */
    isLinkSent,
    isCodeSent: takesCodes && codeSentTo !== undefined,
    sendsCode,
    suggestion: showsSuggestion ? suggestion : undefined,

    switchTo(next: SignInMode) {
      switches.current += 1;
      setMode(next);
      setLinkSent(false);
      setCodeSentTo(undefined);
      void sentCodeRecord.forget();
      setError(undefined);
    },
    change(changed: Partial<Credentials>) {
      // A password manager may fill in two fields before the next render.
      setCredentials((current) => ({ ...current, ...changed }));
      if (changed.email !== undefined) setShowsSuggestion(false);
    },
    checkEmail: () => setShowsSuggestion(true),

    submit() {
      if (busy || !capabilities?.passwordAuth) return;
      const needsPassword = mode !== 'forgot' && !sendsCode;
      const issue = credentialIssue({ email, password: needsPassword ? password : undefined });
      if (issue) {
        setError(credentialIssueText(issue));
      } else if (suggestion && offeredFor !== email) {
        // Submitting the same address again accepts it.
        setError(undefined);
        setOfferedFor(email);
        setShowsSuggestion(true);
      } else {
        runTask((isShown) => sendForm(capabilities, isShown));
      }
    },
    submitCode(code: string) {
      if (codeSentTo === undefined) return;
      const newName = mode === 'up' ? newAccountName(name, codeSentTo) : undefined;
      runTask(async () => {
        await signInWithCode(codeSentTo, code, newName);
        return openApp();
      });
    },
    /** Signs in with an external program. `flow` resolves to whether it succeeded. */
    signInThrough(flow: () => Promise<boolean>) {
      runTask(async () => ((await flow()) ? openApp() : undefined));
    },
  };
}
