/*
 * Switches between two views of a conversation: the live list while nothing is pinned, and a
 * separate page while a jump target is. The live list gets rows in which the messages of a call
 * are merged, whereas the pinned page gets the plain rows. Around either view, this component
 * draws the fade behind the composer and the button that leads back to the latest messages.
 */
import type { ThreadScrollState } from '@wemblix/client/thread';
import type { ReactElement, ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { lowerFade } from '../../appearance/gradient';
import { type Theme, useThemedStyles } from '../../appearance/theme';
import type { MessageThread, ThreadRowActions } from '../../messages/messageProps';
import type { PinnedWindow, ThreadHistory } from '../history/threadHistory';
import { HEADER_CLEARANCE, JumpToLatestButton } from './listControls';
import type { ThreadListScroll } from './listScroll';
import { LiveList } from './liveList';
import { PinnedPage } from './pinnedPage';
import { type ThreadRow, withVoiceChats } from './threadRows';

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
  /** Height of the composer, which overlaps the list. */
  bottomInset: number;
  loadEarlierControl: ReactElement | null;
  failedSendBubbles: ReactNode;
  errorNotice: ReactNode;
  workingFooter: ReactNode;
  setError: (text: string | null) => void;
  /**
   * Leaves the pinned page. The button calls it only while a page is pinned.
   */
  showLatest: () => void;
}

/** Shows the latest messages, or the page around a jump target. */
export function ThreadMessageList(props: ThreadMessageListProps) {
  const { history, pinned, scroll, scrollState, columnPadding, bottomInset } = props;
  const styles = useThemedStyles(createStyles);
  // The jump is dropped in both cases. After that, a pinned page has to be replaced by the live
  // list, while a live list that is already there only needs to scroll.
  const showLatest = () => {
    history.dropJump();
    if (pinned) props.showLatest();
    else scroll.jumpToLatest();
  };
  // The key of the pinned page is its jump, so a new jump mounts a new page with fresh state. The
  // live list ends 16 above the composer: with a `bottomInset` of 80, its bottom padding is 96 and
  // the fade is 80 high. The button is shown whenever a page is pinned, but over the live list
  // only once it is detached from the end.
  return (
    <View style={styles.fill}>
      {pinned ? (
        <PinnedPage key={pinned.jump} {...props} pinned={pinned} />
      ) : (
        <LiveList
          scroll={scroll}
          rows={withVoiceChats(props.rows)}
          thread={props.thread}
          actions={props.actions}
          columnPadding={columnPadding}
          paddingTop={HEADER_CLEARANCE.padding}
          paddingBottom={16 + bottomInset}
          header={props.loadEarlierControl}
          footer={
            <View onLayout={scroll.onFooterLayout}>
              {props.errorNotice}
              {props.failedSendBubbles}
              {props.workingFooter}
            </View>
          }
        />
      )}
      <View style={[styles.fade, { height: bottomInset }]} />
      {(pinned || scrollState.detached) && (
        <JumpToLatestButton
          bottomInset={bottomInset}
          insetEnd={columnPadding.paddingEnd}
          unread={scrollState.unread}
          onPress={showLatest}
        />
      )}
    </View>
  );
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    fill: { flex: 1 },
    /** Fades out the messages behind the composer. */
    fade: lowerFade(tokens.background, '32px'),
  });
