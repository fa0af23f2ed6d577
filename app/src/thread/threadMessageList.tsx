/*
 * Draws the messages of a conversation as one of two lists that take the same props. While a
 * pinned window is set, PinnedPage shows the messages around it; otherwise LiveList shows the rows
 * from the newest upwards. The button that leads back to the latest message lies over both, and
 * its action depends on which list is shown.
 */
import { NEAR_END, type ThreadScrollState } from '@wemblix/client/thread';
import type { ReactElement, ReactNode } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';

import type { MessageThread, ThreadRowActions } from '../messages/messageProps';
import { MessageRow } from '../messages/messageRow';
import { invertedColumnPadding, userScrollProps } from './invertedList';
import { HEADER_CLEARANCE, JumpToLatestButton } from './listControls';
import type { ThreadListScroll } from './listScroll';
import { PinnedPage } from './pinnedPage';
import type { PinnedWindow, ThreadHistory } from './threadHistory';
import type { ThreadRow } from './threadRows';

export interface ThreadMessageListProps {
  history: ThreadHistory;
  pinned?: PinnedWindow;
  scroll: ThreadListScroll;
  scrollState: ThreadScrollState;
  /** Oldest first. */
  rows: readonly ThreadRow[];
  thread: MessageThread;
  actions: ThreadRowActions;
  columnPadding: { paddingStart: number; paddingEnd: number };
  /** What the composer covers. */
  bottomInset: number;
  loadEarlierControl: ReactElement | null;
  failedSendBubbles: ReactNode;
  errorNotice: ReactNode;
  workingFooter: ReactNode;
  setError: (text: string) => void;
  /**
   * Called from the pinned page; the live list scrolls with scroll.jumpToLatest instead.
   */
  showLatest: () => void;
}

/** Rows that are drawn before anything is seen: more would keep the user waiting. */
const FIRST_ROWS = 12;

/**
 * An index would not do as a key: each new message shifts the index of all older ones in the
 * reversed data.
 */
const keyOf = ({ message }: ThreadRow) => message.id;

/** The messages between header and composer: the newest, or those around one that was jumped to. */
export function ThreadMessageList(props: ThreadMessageListProps) {
  // The jump is the key of the pinned page, so a jump with another value mounts a new page. The
  // button stays visible as long as a page is pinned, but in the live list it appears once the
  // user has detached from the end.
  const { pinned, scroll, scrollState, columnPadding, bottomInset } = props;
  return (
    <View style={styles.fill}>
      {pinned ? (
        <PinnedPage key={pinned.jump} {...props} pinned={pinned} />
      ) : (
        <LiveList {...props} />
      )}
      {(pinned || scrollState.detached) && (
        <JumpToLatestButton
          bottomInset={bottomInset}
          insetEnd={columnPadding.paddingEnd}
          unread={scrollState.unread}
          onPress={pinned ? props.showLatest : scroll.jumpToLatest}
        />
      )}
    </View>
  );
}

/** Drawn upside down, so that the newest message is where the list begins. */
function LiveList(props: ThreadMessageListProps) {
  // Rows 1, 2, 3 become 3, 2, 1, with index 0 at the bottom of the screen; they are copied first
  // because reverse() changes its array. Inverting also swaps the ends: paddingTop makes room for
  // the composer, so an inset of 80 gives 96, the list header lies below the newest message, and
  // the list footer lies above the oldest.
  const { scroll, rows, thread, actions, columnPadding, bottomInset } = props;
  return (
    <FlatList
      ref={scroll.attach}
      inverted
      data={[...rows].reverse()}
      keyExtractor={keyOf}
      renderItem={({ item }) => <MessageRow {...item} thread={thread} actions={actions} />}
      initialNumToRender={FIRST_ROWS}
      maintainVisibleContentPosition={{
        minIndexForVisible: 0,
        autoscrollToTopThreshold: NEAR_END,
      }}
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={16}
      {...userScrollProps(scroll.listHandlers)}
      contentContainerStyle={[
        { paddingTop: 16 + bottomInset, paddingBottom: HEADER_CLEARANCE.padding },
        invertedColumnPadding(columnPadding),
      ]}
      ListHeaderComponent={
        <View onLayout={scroll.onFooterLayout}>
          {props.errorNotice}
          {props.failedSendBubbles}
          {props.workingFooter}
        </View>
      }
      ListFooterComponent={props.loadEarlierControl}
    />
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
