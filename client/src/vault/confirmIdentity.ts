import { t } from '@wemblix/i18n';
import type { AccountSecurity } from '@wemblix/schema/account';

// Proving that whoever holds the phone owns the account, before the server shows a secret.

/** In place of an answer: the user wants another code. */
export const NEW_CODE = Symbol('new code');

export type IdentityPromptKind = 'password' | 'code';
export type IdentityAnswer = string | typeof NEW_CODE | null;
export type IdentityMethod = 'sso' | 'email';

/** The server and the user, as the confirmation reaches them. Failures carry texts for the user. */
export interface IdentityCollaborators {
  fetchAccountSecurity(): Promise<
    Pick<AccountSecurity, 'hasPassword' | 'sso' | 'ssoLinked' | 'emailDeletion'>
  >;
  confirmIdentity(proof: { password: string } | { code: string }): Promise<unknown>;
  requestIdentityCode(): Promise<unknown>;
  /** Single sign-on once more; false when the user gave up. */
  reauthenticate(): Promise<boolean>;
  choose(methods: readonly IdentityMethod[]): Promise<IdentityMethod | null>;
  /** Null when the user gave up. */
  ask(kind: IdentityPromptKind, error?: string): Promise<IdentityAnswer>;
  errorText(error: unknown): string;
}

/** True once the server is convinced, false when the user gave up. */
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
  await collaborators.requestIdentityCode();
  return askUntilConfirmed('code', collaborators);
}

/** The server decides how many attempts there are: its refusals are shown at the next one. */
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
    // Blanks around a password may belong to it.
    const proof = kind === 'code' ? answer?.trim() : answer;
    if (!proof) return false;
    error = await failureOf(
      confirmIdentity(kind === 'code' ? { code: proof } : { password: proof }),
    );
    if (error === undefined) return true;
  }
}
