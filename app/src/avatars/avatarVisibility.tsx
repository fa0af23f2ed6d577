import { createObservableStore } from '@wemblix/client/state';
import { createContext, type ReactNode, useContext, useSyncExternalStore } from 'react';
import type { ViewToken } from 'react-native';

import { useAppForeground } from '../platform/appForeground';

const ScreenFocus = createContext(true);
const Viewport = createContext<AvatarViewport | null>(null);
const Row = createContext<string | null>(null);

/** What a screen knows of itself in its stack. */
interface ScreenNavigation {
  isFocused(): boolean;
  addListener(event: 'focus' | 'blur', listener: () => void): () => void;
}

/** Tells the avatars of a screen whether it is the one in front. */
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

/** The rows of a list that are in view. Until the list has told them, none is. */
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
 * The viewport of a list, and the properties by which the list tells what is in view: it never takes
 * other functions for that later on.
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

/** The row of a list to which the avatars inside belong. */
export const AvatarRow = ({ id, children }: { id: string; children: ReactNode }) => (
  <Row value={id}>{children}</Row>
);

const subscribeToNothing = () => () => {};

/** Can anybody see this avatar? Outside of a row, or of a list that tells what is in view, yes. */
export function useAvatarOnScreen(): boolean {
  const isFocused = useContext(ScreenFocus);
  const isInFront = useAppForeground();
  const viewport = useContext(Viewport);
  const row = useContext(Row);
  const isInView = useSyncExternalStore(
    viewport?.subscribe ?? subscribeToNothing,
    () => !viewport || row === null || viewport.has(row),
  );
  return isFocused && isInFront && isInView;
}
