import { endSessionTasks } from '@wemblix/client/server';
import { getActiveUiLocale, t } from '@wemblix/i18n';
import { UI_LOCALE_HEADER } from '@wemblix/schema/server';

import { currentApiBase } from '../session/serverAddress';
import { registerUserCache } from '../session/sessionHooks';
import { currentSessionGeneration, loadSessionToken } from '../session/sessionToken';
import { selectedSpaceId } from '../session/spaceSelection';

registerUserCache(() => endSessionTasks());

export type RequestHeaders = Readonly<Record<string, string>>;

/** Server, session and space of a task with several requests, which all use the same. */
export interface ApiRequestContext {
  readonly apiBase: string;
  readonly headers: RequestHeaders;
  readonly sessionGeneration: number;
}

export const SPACE_HEADER = 'x-wemblet-space-id';

/** Passed in by the OTA updates at startup. */
interface ClientBuild {
  headers(): RequestHeaders;
  /** Called when the server no longer supports this build. */
  onUpdateRequired(): void;
}

let clientBuild: ClientBuild = { headers: () => ({}), onUpdateRequired() {} };

export function configureClientBuild(build: ClientBuild): void {
  clientBuild = build;
}

export const noteUpdateRequired = (): void => clientBuild.onUpdateRequired();

/** Returns the headers for a request in a space, by default the selected one; null omits the space. */
export async function authHeaders(
  spaceId: string | null = selectedSpaceId(),
): Promise<RequestHeaders> {
  const token = await loadSessionToken();
  return {
    ...clientBuild.headers(),
    [UI_LOCALE_HEADER]: getActiveUiLocale(),
    ...(token && { authorization: `Bearer ${token}` }),
    ...(spaceId && { [SPACE_HEADER]: spaceId }),
  };
}

/** Rejects if server or session change meanwhile. */
export async function captureApiRequestContext(
  spaceId?: string | null,
): Promise<ApiRequestContext> {
  const apiBase = currentApiBase();
  const sessionGeneration = currentSessionGeneration();
  const headers = await authHeaders(spaceId);
  if (currentApiBase() !== apiBase)
    throw new Error(t('The server changed while starting the request'));
  if (currentSessionGeneration() !== sessionGeneration)
    throw new Error(t('Something went wrong. Try again.'));
  return { apiBase, headers, sessionGeneration };
}

/** False after a change of server or session. */
export const isContextCurrent = ({
  apiBase,
  sessionGeneration,
}: Omit<ApiRequestContext, 'headers'>): boolean =>
  apiBase === currentApiBase() && sessionGeneration === currentSessionGeneration();

/** Pending requests with the same key share one consent prompt. */
export const aiConsentCoalesceKey = ({ apiBase, headers }: ApiRequestContext): string =>
  `${apiBase}\0${headers[SPACE_HEADER] ?? ''}`;
