/*
 * Keeps accounts, sessions and mailed codes in memory and answers authentication requests by path.
 * `answer` first tries the paths open to everybody, then those that need a session, for which it
 * finds the account by the bearer token. Signing in or up opens a session, whose token later
 * requests must send. Sessions point to the same `Account` objects as the address map, so a
 * changed name or password is seen through each session at once.
 */
import { randomUUID } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';
import type { AccountSecurity } from '@wemblix/schema/account';

/**
 * Handlers change these objects in place, and sessions are matched to them by identity. Replacing
 * an account with a copy would leave its sessions on the old one.
 */
export interface Account {
  userId: string;
  /**
   * Keeps the spelling the user typed; only the map keys are in lower case.
   */
  email: string;
  password: string;
  name: string;
  createdAt: string;
  /** Overrides the defaults, which depend on whether the account has a password. */
  security?: Partial<AccountSecurity>;
  /** Time of the last proof of identity. */
  confirmedAt?: number;
}

const CONFIRMATION_MS = 5 * 60_000;
/**
 * An account that never confirmed counts from time 0 and so is not confirmed. The limit is
 * exclusive: exactly five minutes after the proof it no longer holds.
 */
export const isConfirmed = ({ confirmedAt = 0 }: Account) =>
  Date.now() - confirmedAt < CONFIRMATION_MS;

/**
 * Successful replies here leave `status` out; `refused` is what sets it.
 */
interface Reply {
  status?: number;
  body?: unknown;
  headers?: Record<string, string>;
}
const refused = (status: number, code: string, message: string): Reply => ({
  status,
  body: { code, message },
});

/** The accounts of this server, their sessions, and the authentication API at "/api/auth/". */
export function createAccounts(
  first: { email: string; password: string; name: string },
  onCode: (email: string, code: string) => void = () => {},
) {
  // Keyed by the address in lower case. Each lookup must convert it too, or `Ann@x` and `ann@x`
  // would become two accounts.
  const accounts = new Map<string, Account>();
  // Keyed by token. One account can have several sessions at a time.
  const sessions = new Map<string, Account>();
  /** Codes that a real server would mail, by address. */
  const codes = new Map<string, string>();

  // Overwrites an account with the same address, so callers check first that there is none.
  const add = (email: string, password: string, name: string) => {
    const account: Account = {
      userId: randomUUID(),
      email,
      password,
      name,
      createdAt: new Date().toISOString(),
    };
    accounts.set(email.toLowerCase(), account);
    return account;
  };
  const openSession = (account: Account): Reply => {
    // Earlier sessions stay open. The token is sent both as a header and in the body, so a client
    // can take it from either.
    const token = randomUUID();
    sessions.set(token, account);
    return {
      headers: { 'set-auth-token': token },
      body: { token, user: { id: account.userId, email: account.email, name: account.name } },
    };
  };
  const tokenOf = (headers: IncomingHttpHeaders) =>
    headers.authorization?.replace(/^Bearer /, '') ?? '';
  const accountOf = (headers: IncomingHttpHeaders) => sessions.get(tokenOf(headers));
  const mailCode = (email: string) => {
    // Gives 100000 to 999999, so there are six digits and no leading zero: a random 0.5 gives
    // 550000. It is kept as a string because `takeCode` compares strictly with the text of the
    // request.
    const code = String(Math.floor(100000 + Math.random() * 900000));
    // An address has one code at a time, whatever it was requested for. A new one replaces the
    // last.
    codes.set(email.toLowerCase(), code);
    onCode(email, code);
  };
  // A matching code is used up, while a wrong attempt leaves the stored one for another try.
  const takeCode = (email: string, code: unknown) => {
    const right = codes.get(email.toLowerCase()) === code;
    if (right) codes.delete(email.toLowerCase());
    return right;
  };

  type Body = Record<string, string | undefined>;
  const open: Record<string, (body: Body) => Reply> = {
    capabilities: () => ({
      body: {
        sso: null,
        passwordAuth: true,
        passwordReset: false,
        resetUrl: null,
        emailCode: true,
        passkeyRpId: null,
        nativePasskeys: { ios: false, android: false },
        termsUrl: null,
        privacyUrl: null,
        desktopSignInUrl: null,
        crispWebsiteId: null,
      },
    }),
    'sign-in/email': ({ email = '', password }) => {
      // An unknown address and a wrong password get the same reply, so it doesn't tell which one
      // was wrong.
      const account = accounts.get(email.toLowerCase());
      return account && account.password === password
        ? openSession(account)
        : refused(401, 'INVALID_EMAIL_OR_PASSWORD', 'Invalid email or password');
    },
    'sign-up/email': ({ email = '', password = '', name = '' }) =>
      accounts.has(email.toLowerCase())
        ? refused(422, 'USER_ALREADY_EXISTS', 'User already exists')
        : openSession(add(email, password, name)),
    'email-otp/send-verification-otp': ({ email = '' }) => {
      // Sends a code even if the address has no account, because signing in with the code creates
      // one.
      mailCode(email);
      return { body: { success: true } };
    },
    'sign-in/email-otp': ({ email = '', otp, name }) =>
      takeCode(email, otp)
        ? openSession(accounts.get(email.toLowerCase()) ?? add(email, '', name ?? ''))
        : refused(400, 'INVALID_OTP', 'Invalid OTP'),
  };
  const signedIn: Record<string, (account: Account, body: Body, token: string) => Reply> = {
    'sign-out': (_account, _body, token) => {
      // Ends only the session that made the request; others of the account go on.
      sessions.delete(token);
      return { body: { success: true } };
    },
    'get-session': (account) => ({
      body: {
        user: { id: account.userId, email: account.email, createdAt: account.createdAt },
        session: { createdAt: account.createdAt },
      },
    }),
    'update-user': (account, { name = account.name }) => {
      // Without a name in the body the default is the current one, so nothing changes.
      account.name = name;
      return { body: { status: true } };
    },
    'change-password': (account, { currentPassword, newPassword = '' }) => {
      if (account.password !== currentPassword)
        return refused(400, 'INVALID_PASSWORD', 'Invalid password');
      account.password = newPassword;
      // Ends the caller's session as well. The new one must be opened after this loop, or it would
      // be closed too; the client has to go on with the token from this reply.
      for (const [token, owner] of sessions) if (owner === account) sessions.delete(token);
      return openSession(account);
    },
    'account-security': (account) => ({
      body: {
        hasPassword: account.password !== '',
        passwordChangeEnabled: true,
        freshOidcAuth: false,
        ssoLinked: false,
        // Accounts without a password confirm a deletion by a mailed code.
        emailDeletion: account.password === '',
        sso: null,
        ...account.security,
      },
    }),
    'request-account-deletion': (account) => {
      mailCode(account.email);
      return { body: { success: true } };
    },
    'request-identity-code': (account) => {
      mailCode(account.email);
      return { body: { success: true } };
    },
    'confirm-identity': (account, { password, code }) => {
      // If a code is sent, it alone decides and the password isn't looked at.
      if (code !== undefined && !takeCode(account.email, code))
        return refused(400, 'INVALID_OTP', 'Invalid OTP');
      if (code === undefined && password !== account.password)
        return refused(400, 'INVALID_PASSWORD', 'Invalid password');
      // Starts the period that `isConfirmed` checks.
      account.confirmedAt = Date.now();
      return { body: { success: true } };
    },
    'delete-user': (account, { password, token }) => {
      const hasPassword = account.password !== '';
      if (hasPassword && account.password !== password)
        return refused(400, 'INVALID_PASSWORD', 'Invalid password');
      // `takeCode` comes last, so a code is used up only if it is needed. Here the mailed code
      // arrives in the field `token`.
      if (!hasPassword && !account.security?.freshOidcAuth && !takeCode(account.email, token))
        return refused(400, 'INVALID_OTP', 'Invalid OTP');
      accounts.delete(account.email.toLowerCase());
      // This `token` is a session key and hides the one from the body. Without the loop, open
      // sessions would still lead to the deleted account.
      for (const [token, owner] of sessions) if (owner === account) sessions.delete(token);
      return { body: { success: true } };
    },
    'passkey/list-user-passkeys': () => ({ body: [] }),
  };

  const demo = add(first.email, first.password, first.name);
  return {
    demo,
    accountOf,
    codes,
    /** Ends all sessions, like an administrator who signs a user out. */
    endSessions: () => sessions.clear(),
    answer(path: string, headers: IncomingHttpHeaders, body: Body): Reply {
      // Open paths come first and so work without a token. An unknown path gives 404 before the
      // session is checked, a known one without a session 401.
      const openPath = open[path];
      if (openPath) return openPath(body);
      const signedInPath = signedIn[path];
      if (!signedInPath) return refused(404, 'NOT_FOUND', 'Not found');
      const account = accountOf(headers);
      return account
        ? signedInPath(account, body, tokenOf(headers))
        : refused(401, 'UNAUTHORIZED', 'Unauthorized');
    },
  };
}
export type Accounts = ReturnType<typeof createAccounts>;
