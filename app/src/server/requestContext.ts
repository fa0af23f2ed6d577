import { endSessionTasks } from '@wemblix/client/server';
import { getActiveUiLocale, t } from '@wemblix/i18n';
import { UI_LOCALE_HEADER } from '@wemblix/schema/server';

import { currentApiBase } from '../session/serverAddress';
import { registerSessionDiskCache } from '../session/sessionHooks';
import { currentSessionGeneration, loadSessionToken } from '../session/sessionToken';
import { selectedSpaceId } from '../session/spaceSelection';

registerSessionDiskCache(() => endSessionTasks());

export type RequestHeaders = Readonly<Record<string, string>>;

/** The server, session and space of a task that asks more than once: none of them moves under it. */
export interface ApiRequestContext {
  readonly apiBase: string;
  readonly headers: RequestHeaders;
  readonly sessionGeneration: number;
}

/** Names the space that a request is about. */
export const SPACE_HEADER = 'x-wemblet-space-id';

/** What the updates over the air know about the running build; they hand it in at load. */
interface ClientBuild {
  /** Tells the server which build asks. */
  headers(): RequestHeaders;
  /** The server no longer serves this build. */
  onUpdateRequired(): void;
}

let clientBuild: ClientBuild = { headers: () => ({}), onUpdateRequired() {} };

export function configureClientBuild(build: ClientBuild): void {
  clientBuild = build;
}

export const noteUpdateRequired = (): void => clientBuild.onUpdateRequired();

/** The headers of a request about a space, by default the selected one; null leaves the space out. */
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

/** Fails when server or session change meanwhile. */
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

/** False once the app has another server or session than the context. */
export const isContextCurrent = ({
  apiBase,
  sessionGeneration,
}: Omit<ApiRequestContext, 'headers'>): boolean =>
  apiBase === currentApiBase() && sessionGeneration === currentSessionGeneration();

/** Waiting calls with the same key share one question about AI data. */
export const aiConsentCoalesceKey = ({ apiBase, headers }: ApiRequestContext): string =>
  `${apiBase}\0${headers[SPACE_HEADER] ?? ''}`;
