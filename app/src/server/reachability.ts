import { isUnreachableStatus } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';

const reachable = createObservableStore(true);

/** Whether the last that was heard of the server was an answer. */
export const isServerReachable = reachable.getSnapshot;

/** Calls the listener after each change, until the returned function is called. */
export const subscribeServerReachable = reachable.subscribe;

/**
 * A gateway may answer in place of a server that it can't reach itself. It may also want a login: that
 * status does not tell who has answered.
 */
export function noteServerAnswer(status: number): void {
  if (status !== 401) reachable.set(!isUnreachableStatus(status));
}

export const noteServerUnreachable = (): void => reachable.set(false);
