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
  /** From the first press until the connection is there, or the attempt is over. */
  starting: boolean;
  /** What the card shows: the provider's page, and the code to enter there. */
  ticket: ModelOAuthBegin | null;
  /** The code that the provider's page has shown, as the user types it. */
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
  openAddress(address: string): Promise<void>;
  /** What to sign in to, asked for when an attempt begins. */
  describe(): NonNullable<ProcedureInput<'models/beginOAuth'>>;
  /** Recovers the connection if the response was lost. */
  save(finish: () => Promise<ModelCredential>): Promise<ModelCredential>;
  onSaved(connection: ModelCredential, signal: AbortSignal): Promise<void>;
  onFeedbackStale(): void;
  onFailure(error: unknown, during: 'start' | 'finish'): void;
}

/** One sign-in at a time. However it ends, the server is left with no login that waits for somebody. */
export function createSignInController(options: SignInOptions) {
  const { call, onFailure } = options;
  const store = createObservableStore(IDLE);
  const patch = (change: Partial<SignInState>) =>
    store.update((state) => ({ ...state, ...change }));
  const holder: ModelOAuthAttempt = { current: null };
  /** The login that the server holds open for us. */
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

  /** True when the attempt goes on: the user has to bring a code. */
  async function begin(attempt: AbortController): Promise<boolean> {
    const { signal } = attempt;
    // Not cut off when the user leaves: the login that it brings has to be cancelled.
    const reply = await call('models/beginOAuth', options.describe());
    if (signal.aborted) {
      cancelLogin(reply.loginId);
      return false;
    }
    openLogin = reply.loginId;
    const { success, output: ticket, issues } = v.safeParse(ModelOAuthBeginSchema, reply);
    if (!success) throw new Error(issues[0].message);
    patch({ ticket, code: '' });
    await options.openAddress(ticket.verificationUri);
    if (signal.aborted) return false;
    if (ticket.mode === 'auth-url') return true;
    await complete(ticket.loginId, attempt);
    return false;
  }

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,
    setCode: (code: string) => patch({ code }),

    async start(): Promise<void> {
      if (holder.current) return;
      const attempt = new AbortController();
      holder.current = attempt;
      options.onFeedbackStale();
      patch({ starting: true });
      try {
        if (await begin(attempt)) return;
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
          // To be corrected, unless the user has begun anew.
          patch({ code: store.getSnapshot().code || typed });
        }
        onFailure(error, 'finish');
      } finally {
        if (!signal.aborted) patch({ submitting: false });
        if (isAccepted) end(attempt);
      }
    },

    cancel(): void {
      const loginId = openLogin;
      openLogin = null;
      cancelModelOAuthAttempt(holder, () => store.set(IDLE));
      if (loginId !== null) cancelLogin(loginId);
    },
  };
}
export type SignInController = ReturnType<typeof createSignInController>;
