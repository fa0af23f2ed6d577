import { t } from '@wemblix/i18n';
import type { AccountSecurity } from '@wemblix/schema/account';

// Confirms the identity of the user before the server returns a secret.

/** Answer with which the user requests another code. */
export const NEW_CODE = Symbol('new code');

export type IdentityPromptKind = 'password' | 'code';
export type IdentityAnswer = string | typeof NEW_CODE | null;
export type IdentityMethod = 'sso' | 'email';

/** Requests to the server and dialogs for the user. Errors have user-facing messages. */
export interface IdentityCollaborators {
  fetchAccountSecurity(): Promise<
    Pick<AccountSecurity, 'hasPassword' | 'sso' | 'ssoLinked' | 'emailDeletion'>
  >;
  confirmIdentity(proof: { password: string } | { code: string }): Promise<unknown>;
  requestIdentityCode(): Promise<unknown>;
  /** Whether the user still has a code that wasn't used. */
  hasIdentityCode(): Promise<boolean>;
  /** Repeats single sign-on. Resolves to false if the user cancels. */
  reauthenticate(): Promise<boolean>;
  choose(methods: readonly IdentityMethod[]): Promise<IdentityMethod | null>;
  /** Resolves to null if the user cancels. */
  ask(kind: IdentityPromptKind, error?: string): Promise<IdentityAnswer>;
  errorText(error: unknown): string;
}

/** Resolves to true once the server has accepted a proof, and to false if the user cancels. */
export async function confirmIdentityOnDevice(
  collaborators: IdentityCollaborators,
): Promise<boolean> {
  const security = await collaborators.fetchAccountSecurity();
  if (security.hasPassword) return askUntilConfirmed('password', collaborators);

  const methods: IdentityMethod[] = [];
  if (security.sso && security.ssoLinked) methods.push('sso');
  if (security.emailDeletion) methods.push('email');
  if (methods.length === 0) throw new Error(t('Could not continue'));
  const method = await collaborators.choose(methods);
  if (method === 'sso') return collaborators.reauthenticate();
  if (method !== 'email') return false;
  if (!(await collaborators.hasIdentityCode())) await collaborators.requestIdentityCode();
  return askUntilConfirmed('code', collaborators);
}

/** The server limits the number of attempts. Its error is shown in the next prompt. */
async function askUntilConfirmed(
  kind: IdentityPromptKind,
  { ask, confirmIdentity, requestIdentityCode, errorText }: IdentityCollaborators,
): Promise<boolean> {
  const failureOf = (request: Promise<unknown>) => request.then(() => undefined, errorText);
  let error: string | undefined;
  for (;;) {
    const answer = await ask(kind, error);
    if (answer === NEW_CODE) {
      error = await failureOf(requestIdentityCode());
      continue;
    }
    // Spaces around a password may be part of it.
    const proof = kind === 'code' ? answer?.trim() : answer;
    if (!proof) return false;
    error = await failureOf(
      confirmIdentity(kind === 'code' ? { code: proof } : { password: proof }),
    );
    if (error === undefined) return true;
  }
}
