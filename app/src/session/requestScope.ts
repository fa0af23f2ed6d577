import { currentApiBase } from './serverAddress';
import { currentSessionGeneration } from './sessionToken';
import { selectedSpaceId } from './spaceSelection';

/** Where the app stood when a task began. */
export interface ScopeValues {
  apiBase: string;
  sessionGeneration: number;
  /** The selected space; null when none was. */
  selectionId: string | null;
}

export interface RequestScope extends Readonly<ScopeValues> {
  /** False once server, session or space have changed: what comes back belongs to the old ones. */
  isCurrent(): boolean;
}

export const isScopeCurrent = ({ apiBase, sessionGeneration, selectionId }: ScopeValues): boolean =>
  apiBase === currentApiBase() &&
  sessionGeneration === currentSessionGeneration() &&
  selectionId === selectedSpaceId();

/** For a task that waits and then acts: take it first, and ask it after every wait. */
export function captureRequestScope(): RequestScope {
  const scope = {
    apiBase: currentApiBase(),
    sessionGeneration: currentSessionGeneration(),
    selectionId: selectedSpaceId(),
  };
  return { ...scope, isCurrent: () => isScopeCurrent(scope) };
}

/** For what belongs to one space and lasts: which space is selected meanwhile plays no part. */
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
