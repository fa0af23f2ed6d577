import { currentApiBase } from './serverAddress';
import { currentSessionGeneration, currentUserGeneration } from './sessionToken';
import { selectedSpaceId } from './spaceSelection';

/** The server, session and space at the start of an asynchronous task. */
export interface ScopeValues {
  apiBase: string;
  sessionGeneration: number;
  /** The selected space, or null. */
  selectionId: string | null;
}

export interface RequestScope extends Readonly<ScopeValues> {
  /** False once the server, session or space has changed, which makes the response stale. */
  isCurrent(): boolean;
}

export const isScopeCurrent = ({ apiBase, sessionGeneration, selectionId }: ScopeValues): boolean =>
  apiBase === currentApiBase() &&
  sessionGeneration === currentSessionGeneration() &&
  selectionId === selectedSpaceId();

/**
 * For data that belongs to a user. The returned function returns false after a change of user or
 * server, but not after a new token, which ends a `RequestScope`.
 */
export function captureUser(): () => boolean {
  const [apiBase, user] = [currentApiBase(), currentUserGeneration()];
  return () => apiBase === currentApiBase() && user === currentUserGeneration();
}

/** Capture a scope before an asynchronous task, and check `isCurrent` after every `await`. */
export function captureRequestScope(): RequestScope {
  const scope = {
    apiBase: currentApiBase(),
    sessionGeneration: currentSessionGeneration(),
    selectionId: selectedSpaceId(),
  };
  return { ...scope, isCurrent: () => isScopeCurrent(scope) };
}

/** For a task that belongs to one space, whichever space is selected meanwhile. */
export function captureSpaceScope(spaceId: string | null): RequestScope {
  const { apiBase, sessionGeneration } = captureRequestScope();
  return {
    apiBase,
    sessionGeneration,
    selectionId: spaceId,
    isCurrent: () =>
      apiBase === currentApiBase() && sessionGeneration === currentSessionGeneration(),
  };
}
