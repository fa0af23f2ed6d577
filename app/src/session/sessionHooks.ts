/** What rooms further up do when the session changes; `shell/connectRooms` fills them in at load. */
interface SessionHooks {
  /** Ends the device's own connection; `dismissAll` also takes away what it has shown. */
  stopLiveNotifications(dismissAll: boolean): Promise<void>;
  resumeLiveNotifications(apiBase: string, token: string, spaceId: string): Promise<void>;
  /** Adds each message that waits to be sent to its author's draft of the conversation. */
  moveUnsentToDrafts(): void;
  /** Drops every message that waits to be sent. */
  clearUnsentSends(): void;
}

let hooks: SessionHooks | undefined;
const cleaners = new Set<() => void>();

export function connectSession(rooms: SessionHooks): void {
  hooks = rooms;
}

/** Has a cache emptied at every change of the session token, in order of registration. */
export function registerSessionDiskCache(cleaner: () => void): void {
  cleaners.add(cleaner);
}

/** A cache that can't be emptied must not keep the others, or the person, in the old session. */
export function clearSessionCaches(): void {
  for (const clean of cleaners) attempt(clean);
}

export const moveUnsentToDrafts = (): void => attempt(() => hooks?.moveUnsentToDrafts());

export const clearUnsentSends = (): void => attempt(() => hooks?.clearUnsentSends());

function attempt(task: () => void) {
  try {
    task();
  } catch (error) {
    console.warn('A cache outlived its session', error);
  }
}

// Notifications come and go with the session, and never decide over it: their failures end here.

export async function stopLiveNotifications(dismissAll: boolean): Promise<void> {
  await hooks?.stopLiveNotifications(dismissAll).catch(() => {});
}

export async function resumeLiveNotifications(
  apiBase: string,
  token: string,
  spaceId: string,
): Promise<void> {
  await hooks?.resumeLiveNotifications(apiBase, token, spaceId).catch(() => {});
}
