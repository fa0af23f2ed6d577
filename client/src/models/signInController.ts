import type { ProcedureInput } from '@wemblix/schema/contract';
import {
  type ModelCredential,
  type ModelOAuthBegin,
  ModelOAuthBeginSchema,
} from '@wemblix/schema/models';
import * as v from 'valibot';
import { createObservableStore } from '../state';
import type { ModelCall } from './modelCalls';
import {
  cancelModelOAuthAttempt,
  finishModelOAuthAttempt,
  type ModelOAuthAttempt,
  waitForModelOAuthCompletion,
} from './subscriptionSignIn';

export interface SignInState {
  /** True from the start of an attempt until it is connected, failed or canceled. */
  starting: boolean;
  /** Address of the provider's page and the code to enter there. */
  ticket: ModelOAuthBegin | null;
  /** The code from the provider's page, as typed by the user. */
  code: string;
  submitting: boolean;
}
const IDLE: SignInState = { starting: false, ticket: null, code: '', submitting: false };

export const waitForModelOAuth = (loginId: string, signal: AbortSignal, call: ModelCall) =>
  waitForModelOAuthCompletion(() => call('models/completeOAuth', { loginId }, { signal }), {
    signal,
  });

interface SignInOptions {
  call: ModelCall;
  openPage(ticket: ModelOAuthBegin): Promise<void>;
  /** Returns the input of `models/beginOAuth` when an attempt starts. */
  describe(): NonNullable<ProcedureInput<'models/beginOAuth'>>;
  /** Sends the request. Recovers the connection after a lost response. */
  save(finish: () => Promise<ModelCredential>): Promise<ModelCredential>;
  onSaved(connection: ModelCredential, signal: AbortSignal): Promise<void>;
  onFeedbackStale(): void;
  onFailure(error: unknown, during: 'start' | 'finish'): void;
}

/** Runs one sign-in at a time. Logins that aren't completed are canceled on the server. */
export function createSignInController(options: SignInOptions) {
  const { call, onFailure } = options;
  const store = createObservableStore(IDLE);
  const patch = (change: Partial<SignInState>) =>
    store.update((state) => ({ ...state, ...change }));
  const holder: ModelOAuthAttempt = { current: null };
  /** Id of the pending login on the server. */
  let openLogin: string | null = null;

  const cancelLogin = (loginId: string) =>
    void call('models/cancelOAuth', { loginId }).catch(() => {});
  const abandonLogin = () => {
    const loginId = openLogin;
    openLogin = null;
    if (loginId !== null) cancelLogin(loginId);
  };
  const end = (attempt: AbortController) =>
    finishModelOAuthAttempt(holder, attempt, () => patch({ starting: false }));

  async function complete(loginId: string, { signal }: AbortController) {
    await waitForModelOAuth(loginId, signal, call);
    if (signal.aborted) return;
    const connection = await options.save(() =>
      call('models/finishOAuth', { loginId }, { signal }),
    );
    if (signal.aborted) return;
    openLogin = null;
    patch({ ticket: null });
    await options.onSaved(connection, signal);
  }

  /** Resolves to true if the user has to enter a code to continue. */
  async function begin(attempt: AbortController, opened?: ModelOAuthBegin): Promise<boolean> {
    const { signal } = attempt;
    // Not aborted with the attempt, since its response contains the login to cancel.
    const reply = opened ?? (await call('models/beginOAuth', options.describe()));
    if (signal.aborted) {
      cancelLogin(reply.loginId);
      return false;
    }
    openLogin = reply.loginId;
    const { success, output: ticket, issues } = v.safeParse(ModelOAuthBeginSchema, reply);
    if (!success) throw new Error(issues[0].message);
    patch({ ticket, code: '' });
    if (!opened) await options.openPage(ticket);
    if (signal.aborted) return false;
    if (ticket.mode === 'auth-url') return true;
    await complete(ticket.loginId, attempt);
    return false;
  }

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,
    setCode(code: string) {
      options.onFeedbackStale();
      patch({ code });
    },

    /** `opened` continues a login that was started before the app was ended. */
    async start(opened?: ModelOAuthBegin): Promise<void> {
      if (holder.current) return;
      const attempt = new AbortController();
      holder.current = attempt;
      options.onFeedbackStale();
      patch({ starting: true });
      try {
        if (await begin(attempt, opened)) return;
      } catch (error) {
        if (!attempt.signal.aborted) {
          abandonLogin();
          patch({ ticket: null });
          onFailure(error, 'start');
        }
      }
      end(attempt);
    },

    async submitCode(): Promise<void> {
      const { ticket, submitting, code: typed } = store.getSnapshot();
      const attempt = holder.current;
      const code = typed.trim();
      if (ticket?.mode !== 'auth-url' || submitting || !attempt || !code) return;
      const { signal } = attempt;
      const { loginId } = ticket;
      options.onFeedbackStale();
      patch({ submitting: true, code: '' });
      let isAccepted = false;
      try {
        await call('models/submitOAuthCode', { loginId, code }, { signal });
        isAccepted = true;
        await complete(loginId, attempt);
      } catch (error) {
        if (signal.aborted) return;
        if (isAccepted) {
          abandonLogin();
          patch({ ticket: null });
        } else {
          // Restores the rejected code, unless the user has typed another one.
          patch({ code: store.getSnapshot().code || typed });
        }
        onFailure(error, 'finish');
      } finally {
        if (!signal.aborted) patch({ submitting: false });
        if (isAccepted) end(attempt);
      }
    },

    /** With `keepsLogin`, `start` can continue the login later. */
    cancel({ keepsLogin = false } = {}): void {
      const loginId = openLogin;
      openLogin = null;
      cancelModelOAuthAttempt(holder, () => store.set(IDLE));
      if (loginId !== null && !keepsLogin) cancelLogin(loginId);
    },
  };
}
export type SignInController = ReturnType<typeof createSignInController>;
