import { createObservableStore } from '@wemblix/client/state';
import {
  createThreadScrollBehavior,
  type FollowMode,
  type LatestRowKey,
  latestThreadRowKey,
  reconcileThreadScrollState,
  type ThreadScrollState,
} from '@wemblix/client/thread';
import { useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent } from 'react-native';

import { useReducedMotion } from '../../avatars/reducedMotion';
import type { ThreadHistory } from '../history/threadHistory';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

/** A list stands still when it has told nothing for so long: more while it glides on by itself. */
const SETTLE_MS = 200;
const GLIDE_MS = 1000;

export interface ScrollableList {
  scrollToOffset(place: { offset: number; animated: boolean }): void;
}

export type ThreadListScroll = ReturnType<typeof createThreadListScroll>;

/** Binds what the list reports to the rules of following, and carries out what they say. */
export function createThreadListScroll(history: ThreadHistory) {
  const behavior = createThreadScrollBehavior();
  const state = createObservableStore<ThreadScrollState>(behavior.state());
  let list: ScrollableList | null = null;
  let latest: LatestRowKey = latestThreadRowKey();
  let wantsLessMotion = false;
  let isGliding = false;
  let settling: ReturnType<typeof setTimeout> | undefined;

  function follow(mode: FollowMode | undefined) {
    if (mode && !history.view().pinned) {
      behavior.onProgrammaticScroll();
      list?.scrollToOffset({ offset: 0, animated: mode === 'smooth' && !wantsLessMotion });
    }
    state.update((current) => reconcileThreadScrollState(current, behavior.state()));
  }
  const judge = () => follow(history.isExpanded() ? undefined : behavior.onContentChanged(latest));
  function settle() {
    clearTimeout(settling);
    isGliding = false;
    follow(behavior.onUserMomentumEnd());
  }
  function settleSoon() {
    clearTimeout(settling);
    settling = setTimeout(settle, isGliding ? GLIDE_MS : SETTLE_MS);
  }
  function track({ nativeEvent }: ScrollEvent) {
    if (!behavior.isTrackingUserScroll()) return;
    settleSoon();
    // A browser counts a list that begins at its end downwards from 0.
    behavior.onUserScroll(Math.abs(nativeEvent.contentOffset.y));
    follow(undefined);
  }

  return {
    state: state.getSnapshot,
    subscribe: state.subscribe,
    stop: () => clearTimeout(settling),

    attach(attached: ScrollableList | null) {
      list = attached;
    },
    /** What the list is about to show at its newest end. */
    expect(key: LatestRowKey, reducedMotion: boolean) {
      latest = key;
      wantsLessMotion = reducedMotion;
      // A message can take the place of its streamed text without any change of size.
      if (behavior.state().detached) judge();
    },

    /** The list stays at its newest end, whatever grows there. */
    holdsEnd: () => !behavior.state().detached && !behavior.isTrackingUserScroll(),
    followOwnSend: () => follow(behavior.onOwnSend()),
    jumpToLatest: () => follow(behavior.jumpToLatest()),
    /** Something below the messages has appeared or grown. */
    onFooterLayout: () => follow(behavior.onLayout()),

    listHandlers: {
      onScrollBeginDrag() {
        clearTimeout(settling);
        isGliding = false;
        behavior.onUserDragStart();
      },
      onScroll: track,
      onScrollEndDrag(event: ScrollEvent) {
        track(event);
        behavior.onUserDragEnd();
        settleSoon();
      },
      onMomentumScrollBegin() {
        isGliding = true;
        settleSoon();
      },
      onMomentumScrollEnd(event: ScrollEvent) {
        isGliding = false;
        track(event);
        settle();
      },
      onLayout: ({ nativeEvent }: LayoutChangeEvent) =>
        follow(behavior.onLayout(nativeEvent.layout.height)),
      onContentSizeChange(_width: number, height: number) {
        behavior.onContentSizeChanged(height);
        judge();
      },
    },
  };
}

/** Keeps the newest message in view, unless the user reads older ones. */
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
