import { setBadge } from '../platform/pushNotifications';

// The badge of the app icon: the number of unread chats.

interface Unread {
  unread?: boolean | null;
}

export const unreadChatCount = (
  spaces: readonly { bots: readonly Unread[]; groups: readonly Unread[] }[],
): number => spaces.flatMap(({ bots, groups }) => [...bots, ...groups]).filter(isUnread).length;

const isUnread = ({ unread }: Unread) => unread === true;

let generation = 0;
/** The current badge, if known. */
let shown: number | undefined;

/** Capture it before loading: the loaded count is ignored if it has changed meanwhile. */
export const appBadgeGeneration = (): number => generation;

/** Call it when something else may have changed the badge, or when the session ends. */
export function forgetAppBadge(): void {
  generation += 1;
  shown = undefined;
}

/** Never rejects. After an error, the next call sets the badge again. */
export async function syncAppBadge(count: number): Promise<void> {
  if (count === shown) return;
  shown = count;
  const isSet = await setBadge(count).catch(() => false);
  if (!isSet && shown === count) shown = undefined;
}

export async function syncInboxAppBadge(count: number, loadedIn: number): Promise<void> {
  if (loadedIn === generation) await syncAppBadge(count);
}

export async function clearAppBadge(): Promise<void> {
  forgetAppBadge();
  await syncAppBadge(0);
}
