/** Called when the session changes. `shell/connectModules` provides the implementations. */
interface SessionHooks {
  /** Closes the native notification connection; `dismissAll` also removes shown notifications. */
  stopLiveNotifications(dismissAll: boolean): Promise<void>;
  resumeLiveNotifications(apiBase: string, token: string, spaceId: string): Promise<void>;
  /** Appends unsent messages to the drafts of their conversations. */
  moveUnsentToDrafts(): void;
  clearUnsentSends(): void;
}

interface SessionChange {
  /** The same user has a new token, for example after changing the password. */
  isRotation: boolean;
}
type Cleaner = (change: SessionChange) => void;

let hooks: SessionHooks | undefined;
const cleaners = new Set<Cleaner>();

export function connectSession(implementations: SessionHooks): void {
  hooks = implementations;
}

/** Registers a cache to be cleared whenever the session token changes, in registration order. */
export function registerSessionDiskCache(cleaner: Cleaner): void {
  cleaners.add(cleaner);
}

/** Registers data that is kept as long as the user stays the same. */
export const registerUserCache = (clear: () => void): void =>
  registerSessionDiskCache(({ isRotation }) => {
    if (!isRotation) clear();
  });

/** An error in one cache must neither skip the others nor stop the change of the session. */
export function clearSessionCaches({ isRotation = false } = {}): void {
  for (const clean of cleaners) attempt(() => clean({ isRotation }));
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

// Notification errors are ignored: they must not stop a change of the session.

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
