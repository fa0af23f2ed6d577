import { setBadge } from '../platform/pushNotifications';

// The number on the app's icon: how many chats have something new.

interface Unread {
  unread?: boolean | null;
}

export const unreadChatCount = (
  spaces: readonly { bots: readonly Unread[]; groups: readonly Unread[] }[],
): number => spaces.flatMap(({ bots, groups }) => [...bots, ...groups]).filter(isUnread).length;

const isUnread = ({ unread }: Unread) => unread === true;

let generation = 0;
/** The number that the icon shows, as far as that is known. */
let shown: number | undefined;

/** Take it when a load begins: its count is set only while this stays the same. */
export const appBadgeGeneration = (): number => generation;

/** Something else may have changed the number, or the session of a load under way is over. */
export function forgetAppBadge(): void {
  generation += 1;
  shown = undefined;
}

/** Never fails: a number that the device did not take is set with the next count. */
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
