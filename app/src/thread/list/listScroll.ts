import { createObservableStore } from '@wemblix/client/state';
import {
  createThreadScrollBehavior,
  type FollowMode,
  type LatestRowKey,
  latestThreadRowKey,
  NEAR_END,
  reconcileThreadScrollState,
  type ThreadScrollState,
} from '@wemblix/client/thread';
import { useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent } from 'react-native';

import { useReducedMotion } from '../../avatars/reducedMotion';
import { noteListMoved } from '../../ui/secondTap';
import type { ThreadHistory } from '../history/threadHistory';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

/** Time without scroll events after which scrolling has ended; longer during momentum. */
const IDLE_MS = 200;
const MOMENTUM_IDLE_MS = 1000;

/** Longest duration of an animated scroll to the end. */
const ANIMATION_MS = 1000;

export interface ScrollableList {
  scrollToOffset(place: { offset: number; animated: boolean }): void;
}

export type ThreadListScroll = ReturnType<typeof createThreadListScroll>;

/** Passes the list's events to the scroll behavior, and scrolls as it decides. */
export function createThreadListScroll(history: ThreadHistory) {
  const behavior = createThreadScrollBehavior();
  const state = createObservableStore<ThreadScrollState>(behavior.state());
  let list: ScrollableList | null = null;
  let latest: LatestRowKey = latestThreadRowKey();
  let prefersReducedMotion = false;
  let hasMomentum = false;
  let idleTimer: ReturnType<typeof setTimeout> | undefined;
  /** Start of the last animated scroll to the end, unless the user has scrolled since. */
  let animatedAt = 0;

  function follow(mode: FollowMode | undefined) {
    if (mode && !history.view().pinned) {
      const animated = mode === 'smooth' && !prefersReducedMotion;
      if (animated) animatedAt = Date.now();
      behavior.onProgrammaticScroll();
      noteListMoved();
      list?.scrollToOffset({ offset: 0, animated });
    }
    state.update((current) => reconcileThreadScrollState(current, behavior.state()));
  }
  const onContentChanged = () =>
    follow(history.isExpanded() ? undefined : behavior.onContentChanged(latest));
  function endScroll() {
    clearTimeout(idleTimer);
    hasMomentum = false;
    follow(behavior.onUserMomentumEnd());
  }
  /** Android stops an animated scroll if the height of a row changes. */
  function completeAnimation({ nativeEvent }: ScrollEvent) {
    const isAway = Math.abs(nativeEvent.contentOffset.y) > NEAR_END;
    if (!isAway || Date.now() - animatedAt > ANIMATION_MS) return;
    // Cleared if the next animated scroll has stopped this one, or the user has.
    idleTimer = setTimeout(() => follow('jump'));
  }
  function endScrollWhenIdle() {
    clearTimeout(idleTimer);
    idleTimer = setTimeout(endScroll, hasMomentum ? MOMENTUM_IDLE_MS : IDLE_MS);
  }
  function track({ nativeEvent }: ScrollEvent) {
    if (!behavior.isTrackingUserScroll()) return;
    endScrollWhenIdle();
    // Browsers report negative offsets for a reversed list.
    behavior.onUserScroll(Math.abs(nativeEvent.contentOffset.y));
    follow(undefined);
  }

  return {
    state: state.getSnapshot,
    subscribe: state.subscribe,
    stop: () => clearTimeout(idleTimer),

    attach(attached: ScrollableList | null) {
      list = attached;
    },
    /** Sets the key of the latest row before it is rendered. */
    expect(key: LatestRowKey, reducedMotion: boolean) {
      latest = key;
      prefersReducedMotion = reducedMotion;
      // A message can replace its streamed text without changing the content size.
      if (behavior.state().detached) onContentChanged();
    },

    /** True if the list stays scrolled to its end when content is added. */
    holdsEnd: () => !behavior.state().detached && !behavior.isTrackingUserScroll(),
    followOwnSend: () => follow(behavior.onOwnSend()),
    jumpToLatest: () => follow(behavior.jumpToLatest()),
    /** Called when the elements below the messages change their size. */
    onFooterLayout: () => follow(behavior.onLayout()),

    listHandlers: {
      onScrollBeginDrag() {
        clearTimeout(idleTimer);
        animatedAt = 0;
        hasMomentum = false;
        behavior.onUserDragStart();
      },
      onScroll: track,
      onScrollEndDrag(event: ScrollEvent) {
        track(event);
        behavior.onUserDragEnd();
        endScrollWhenIdle();
      },
      onMomentumScrollBegin() {
        hasMomentum = true;
        endScrollWhenIdle();
      },
      onMomentumScrollEnd(event: ScrollEvent) {
        hasMomentum = false;
        track(event);
        endScroll();
        completeAnimation(event);
      },
      onLayout: ({ nativeEvent }: LayoutChangeEvent) =>
        follow(behavior.onLayout(nativeEvent.layout.height)),
      onContentSizeChange(_width: number, height: number) {
        behavior.onContentSizeChanged(height);
        onContentChanged();
      },
    },
  };
}

/** Keeps the list scrolled to the latest message, unless the user has scrolled up. */
export function useThreadListScroll(
  history: ThreadHistory,
  latestRowKey: LatestRowKey,
): [ThreadScrollState, ThreadListScroll] {
  const [scroll] = useState(() => createThreadListScroll(history));
  const state = useSyncExternalStore(scroll.subscribe, scroll.state);
  const reducedMotion = useReducedMotion();
  useLayoutEffect(
    () => scroll.expect(latestRowKey, reducedMotion),
    [scroll, latestRowKey, reducedMotion],
  );
  useEffect(() => scroll.stop, [scroll]);
  return [state, scroll];
}
