import { sessionSaveErrorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { type JsonReply, refusalText } from '../server/authRequest';
import { isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { replaceSessionTokenIfCurrent } from '../session/sessionToken';
import { clearSpace } from '../session/spaceSelection';

// Shared by sign-ins through the system browser or the credential manager. The user may take any
// time there, and the server or session of the app may have changed by then.

export interface SignInFlow {
  readonly apiBase: string;
  readonly sessionGeneration: number;
  /** Throws if the server or session has changed since the start. */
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

/** Returns the body of a successful response, else throws an error with a localized message. */
export function acceptedBody(reply: JsonReply, textOf = refusalText): Record<string, unknown> {
  if (!reply.response.ok || reply.invalidJson) throw new Error(textOf(reply));
  return Object(reply.body);
}

interface AuthCookie {
  /** Includes the prefix used over https. */
  name: string;
  value: string;
}

export function authCookie({ headers }: Response, name: string): AuthCookie | undefined {
  const cookie = new RegExp(`(?:^|,\\s*)((?:__Secure-)?better-auth\\.${name})=([^;,]+)`);
  const found = headers.get('set-cookie')?.match(cookie);
  return found ? { name: found[1]!, value: found[2]! } : undefined;
}

/** Signs in. Resolves to false, without any change, if the session has changed since the start. */
export async function storeSignIn(flow: SignInFlow, token: string): Promise<boolean> {
  try {
    if (!(await clearSpace()))
      throw new Error(t('Could not save your sign-in on this device. Try again.'));
    return await replaceSessionTokenIfCurrent(flow.sessionGeneration, token);
  } catch (error) {
    throw new Error(sessionSaveErrorText(error), { cause: error });
  }
}
