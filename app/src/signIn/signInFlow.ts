import { sessionSaveErrorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { type JsonReply, refusalText } from '../server/authRequest';
import { isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { replaceSessionTokenIfCurrent } from '../session/sessionToken';
import { clearSpace } from '../session/spaceSelection';

// What the ways in through another program share: the system's browser, the keeper of passkeys.
// The person may take any time there, and the app may have another server or session by then.

export interface SignInFlow {
  readonly apiBase: string;
  readonly sessionGeneration: number;
  /** Fails once the app has another server or session than at the start. */
  requireCurrent(): void;
}

export function captureFlow(): SignInFlow {
  const { apiBase, sessionGeneration } = captureRequestScope();
  return {
    apiBase,
    sessionGeneration,
    requireCurrent() {
      if (!isContextCurrent({ apiBase, sessionGeneration })) throw couldNotContinue();
    },
  };
}

export const couldNotContinue = (cause?: unknown): Error =>
  new Error(t('Could not continue'), { cause });

/** What an accepted request gave back; fails with the user's text for a refused one. */
export function acceptedBody(reply: JsonReply, textOf = refusalText): Record<string, unknown> {
  if (!reply.response.ok || reply.invalidJson) throw new Error(textOf(reply));
  return Object(reply.body);
}

interface AuthCookie {
  /** With the prefix that it has over https. */
  name: string;
  value: string;
}

export function authCookie({ headers }: Response, name: string): AuthCookie | undefined {
  const cookie = new RegExp(`(?:^|,\\s*)((?:__Secure-)?better-auth\\.${name})=([^;,]+)`);
  const found = headers.get('set-cookie')?.match(cookie);
  return found ? { name: found[1]!, value: found[2]! } : undefined;
}

/** Signs in. False, and nothing done, when the session has changed since the flow began. */
export async function storeSignIn(flow: SignInFlow, token: string): Promise<boolean> {
  try {
    if (!(await clearSpace()))
      throw new Error(t('Could not save your sign-in on this device. Try again.'));
    return await replaceSessionTokenIfCurrent(flow.sessionGeneration, token);
  } catch (error) {
    throw new Error(sessionSaveErrorText(error), { cause: error });
  }
}
