import { isOfflineText } from '@wemblix/client/server';
import { useEffect, useEffectEvent } from 'react';

/** Tells once the server answers, unless the returned function is called before. */
type AwaitServer = (tell: () => void) => () => void;

let awaitServer: AwaitServer = () => () => {};

/** `shell/connectRooms` fills it in at load: what is drawn here knows no server. */
export function connectOfflineErrors(toServer: AwaitServer): void {
  awaitServer = toServer;
}

/** Drops an error that only says that the server was out of reach, once it answers again. */
export function useOfflineError(error: string | undefined, drop: () => void): void {
  const isOffline = isOfflineText(error);
  const dropNow = useEffectEvent(drop);
  useEffect(() => (isOffline ? awaitServer(() => dropNow()) : undefined), [isOffline]);
}
