import { useSyncExternalStore } from 'react';

import { createStoredPreference } from '../platform/storedPreference';

const ACTIVITY_MODE_KEY = 'wemblet.activity-mode';
const COLLAPSED_SECTIONS_KEY = 'wemblet.collapsed-sections';

/** Whether the inbox begins with what the bots are doing. */
export const activityMode = createStoredPreference<boolean>({
  name: ACTIVITY_MODE_KEY,
  read: (stored) => stored === '1',
  write: (isOn) => (isOn ? '1' : null),
});

export const useActivityMode = (): boolean =>
  useSyncExternalStore(activityMode.subscribe, activityMode.getSnapshot);

export const toggleActivityMode = (): void => void activityMode.save(!activityMode.getSnapshot());

/** What a user has folded. The device remembers it for one user at a time. */
interface CollapsedSections {
  userId?: string;
  keys: ReadonlySet<string>;
}

const NOTHING: CollapsedSections = { keys: new Set() };

const collapsedSections = createStoredPreference<CollapsedSections>({
  name: COLLAPSED_SECTIONS_KEY,
  read: (stored) => parseCollapsed(stored) ?? NOTHING,
  write: ({ userId, keys }) => JSON.stringify({ userId, keys: [...keys] }),
});

function parseCollapsed(stored: string | null): CollapsedSections | undefined {
  try {
    const { userId, keys } = Object(JSON.parse(stored ?? ''));
    if (typeof userId !== 'string' || !Array.isArray(keys)) return undefined;
    return { userId, keys: new Set(keys.filter((key) => typeof key === 'string')) };
  } catch {
    return undefined;
  }
}

const collapsedOf = (userId: string | undefined, record: CollapsedSections) =>
  userId && record.userId === userId ? record.keys : NOTHING.keys;

/** The keys of all headings that the user has folded, and how to fold or unfold one. */
export function useCollapsedSections(userId?: string) {
  const record = useSyncExternalStore(collapsedSections.subscribe, collapsedSections.getSnapshot);
  const toggleCollapsed = (key: string) => {
    if (!userId) return;
    const keys = new Set(collapsedOf(userId, collapsedSections.getSnapshot()));
    if (!keys.delete(key)) keys.add(key);
    void collapsedSections.save({ userId, keys });
  };
  return { collapsed: collapsedOf(userId, record), toggleCollapsed };
}

/** Reads what the device remembers, before the inbox is drawn; never fails. */
export const loadHomePreferences = (): Promise<unknown> =>
  Promise.all([activityMode.load(), collapsedSections.load()]);
