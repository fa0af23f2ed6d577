import { useSyncExternalStore } from 'react';

import { createStoredPreference } from '../platform/storedPreference';

const ACTIVITY_MODE_KEY = 'wemblet.activity-mode';
const COLLAPSED_SECTIONS_KEY = 'wemblet.collapsed-sections';

/** Whether the inbox starts with the activity of the bots. */
export const activityMode = createStoredPreference<boolean>({
  name: ACTIVITY_MODE_KEY,
  read: (stored) => stored === '1',
  write: (isOn) => (isOn ? '1' : null),
});

export const useActivityMode = (): boolean =>
  useSyncExternalStore(activityMode.subscribe, activityMode.getSnapshot);

// Buttons pass the new state: otherwise, a double tap would undo its first tap.

export const toggleActivityMode = (isOn: boolean): void => void activityMode.save(isOn);

/** Collapsed sections of the last user on this device. */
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

/** Returns the keys of the user's collapsed sections, and a function to toggle one. */
export function useCollapsedSections(userId?: string) {
  const record = useSyncExternalStore(collapsedSections.subscribe, collapsedSections.getSnapshot);
  const toggleCollapsed = (key: string, isCollapsed: boolean) => {
    if (!userId) return;
    const keys = new Set(collapsedOf(userId, collapsedSections.getSnapshot()));
    if (isCollapsed) keys.add(key);
    else keys.delete(key);
    void collapsedSections.save({ userId, keys });
  };
  return { collapsed: collapsedOf(userId, record), toggleCollapsed };
}

/** Loads stored preferences before the inbox renders. Never rejects. */
export const loadHomePreferences = (): Promise<unknown> =>
  Promise.all([activityMode.load(), collapsedSections.load()]);
