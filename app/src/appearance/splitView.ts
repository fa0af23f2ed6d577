/*
 * Keeps whether the inbox is hidden and how wide the user made it, and combines both with the
 * window size and fold regions into the layout of the two panes. Only the width is stored; the
 * hidden state starts as false on each run.
 */
import {
  type FoldRegion,
  INBOX_WIDTH_STORAGE_KEY,
  type SplitViewState,
  splitViewState,
} from '@wemblix/client/appearance';
import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';
import { useWindowDimensions } from 'react-native';

import { createStoredPreference } from '../platform/storedPreference';

const inboxHidden = createObservableStore(false);

const chosenWidth = createStoredPreference<number | undefined>({
  name: INBOX_WIDTH_STORAGE_KEY,
  // Text that isn't a positive, finite number counts as no choice: `abc` gives NaN, and `0` is
  // refused.
  read(stored) {
    const width = Number(stored);
    return Number.isFinite(width) && width > 0 ? width : undefined;
  },
  write: (width) => (width === undefined ? null : String(width)),
});

export const setInboxHidden = inboxHidden.set;

export const loadInboxWidth = async (): Promise<void> => void (await chosenWidth.load());

/**
 * Saves whole numbers: 320.6 becomes 321.
 */
export const chooseInboxWidth = (width: number): void => void chosenWidth.save(Math.round(width));

// Hinges of a foldable phone. No native module reports them yet.
const foldRegions: readonly FoldRegion[] = [];

/**
 * Returns the same array on each render, so its identity never causes an update.
 */
export const useFoldRegions = (): readonly FoldRegion[] => foldRegions;

/** Whether the inbox is shown next to the screen, and the width of both panes. */
export function useSplitView(): SplitViewState {
  const window = useWindowDimensions();
  const regions = useFoldRegions();
  const hidden = useSyncExternalStore(inboxHidden.subscribe, inboxHidden.getSnapshot);
  const width = useSyncExternalStore(chosenWidth.subscribe, chosenWidth.getSnapshot);
  return splitViewState(window, { hidden, chosenWidth: width }, regions);
}
