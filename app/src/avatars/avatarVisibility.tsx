import { createObservableStore } from '@wemblix/client/state';
import { createContext, type ReactNode, useContext, useSyncExternalStore } from 'react';
import type { ViewToken } from 'react-native';

import { useAppForeground } from '../platform/appForeground';

const ScreenFocus = createContext(true);
const Viewport = createContext<AvatarViewport | null>(null);
const Row = createContext<string | null>(null);

/** The part of the navigation object that is needed here. */
interface ScreenNavigation {
  isFocused(): boolean;
  addListener(event: 'focus' | 'blur', listener: () => void): () => void;
}

/** Provides the focus state of a screen to its avatars. */
export function AvatarScreenFocus({
  navigation,
  children,
}: {
  navigation: ScreenNavigation;
  children: ReactNode;
}) {
  const subscribe = (listener: () => void) => {
    const unsubscribe = [
      navigation.addListener('focus', listener),
      navigation.addListener('blur', listener),
    ];
    return () => {
      for (const end of unsubscribe) end();
    };
  };
  const isFocused = useSyncExternalStore(subscribe, () => navigation.isFocused());
  return <ScreenFocus value={isFocused}>{children}</ScreenFocus>;
}

/** The visible rows of a list. Empty until the list has reported them. */
interface AvatarViewport {
  update(rows: Iterable<string>): void;
  subscribe(listener: () => void): () => void;
  has(row: string): boolean;
}

export function createAvatarViewport(): AvatarViewport {
  const visible = createObservableStore<ReadonlySet<string>>(new Set());
  return {
    update: (rows) => visible.set(new Set(rows)),
    subscribe: visible.subscribe,
    has: (row) => visible.getSnapshot().has(row),
  };
}

/**
 * Returns the viewport of a list, and the props that keep it up to date. A `FlatList` doesn't
 * accept different functions for these props later on.
 */
export function createRowVisibility() {
  const viewport = createAvatarViewport();
  return {
    viewport,
    listProps: {
      viewabilityConfig: { itemVisiblePercentThreshold: 1 },
      onViewableItemsChanged: ({ viewableItems }: { viewableItems: ViewToken[] }) =>
        viewport.update(viewableItems.map(({ key }) => key)),
    },
  };
}

export const AvatarViewportScope = ({
  viewport,
  children,
}: {
  viewport: AvatarViewport;
  children: ReactNode;
}) => <Viewport value={viewport}>{children}</Viewport>;

/** Assigns its avatars to a row of the list. */
export const AvatarRow = ({ id, children }: { id: string; children: ReactNode }) => (
  <Row value={id}>{children}</Row>
);

/** Returns whether the avatar belongs to a row of a list that reports its visible rows. */
export const useIsInList = (): boolean => {
  const viewport = useContext(Viewport);
  const row = useContext(Row);
  return viewport !== null && row !== null;
};

const subscribeToNothing = () => () => {};

/**
 * Returns whether this part of the screen is visible. Outside of a list that reports its visible rows, this only
 * depends on the focus of the screen and the app.
 */
export function useOnScreen(): boolean {
  const isFocused = useContext(ScreenFocus);
  const isInForeground = useAppForeground();
  const viewport = useContext(Viewport);
  const row = useContext(Row);
  const isInView = useSyncExternalStore(
    viewport?.subscribe ?? subscribeToNothing,
    () => !viewport || row === null || viewport.has(row),
  );
  return isFocused && isInForeground && isInView;
}
