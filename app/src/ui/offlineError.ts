import { isOfflineText } from '@wemblix/client/server';
import { useEffect, useEffectEvent } from 'react';

/** Calls back once the server is reachable. Returns a function that cancels this. */
type AwaitServer = (onReturn: () => void) => () => void;

let awaitServer: AwaitServer = () => () => {};

/** Called by `shell/connectModules` at startup, since `ui` can't import `server`. */
export function connectOfflineErrors(toServer: AwaitServer): void {
  awaitServer = toServer;
}

/** Clears an error that only reports an unreachable server once the server responds again. */
export function useOfflineError(error: string | undefined, drop: () => void): void {
  const isOffline = isOfflineText(error);
  const dropNow = useEffectEvent(drop);
  useEffect(() => (isOffline ? awaitServer(() => dropNow()) : undefined), [isOffline]);
}
