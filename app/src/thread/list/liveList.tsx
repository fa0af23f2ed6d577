import { NEAR_END } from '@wemblix/client/thread';
import { useSyncExternalStore } from 'react';
import { FlatList } from 'react-native';

import { LoadEarlierPlace } from './listControls';
import { FIRST_ROWS, type LiveListProps } from './liveListProps';
import { LiveListRow } from './liveListRow';
import { liveRowKey } from './threadRows';
import { UprightList } from './uprightList';
import { userScrollProps } from './userScroll';

/** The newest messages. */
export const LiveList = (props: LiveListProps) =>
  props.thread.isHeard ? <UprightList {...props} /> : <InvertedList {...props} />;

/** The list is drawn upside down, so that it begins with the newest messages. */
function InvertedList(props: LiveListProps) {
  const { scroll, rows, thread, actions, columnPadding } = props;
  const { detached } = useSyncExternalStore(scroll.subscribe, scroll.state);
  return (
    <FlatList
      ref={(list) => scroll.attach(list)}
      inverted
      data={[...rows].reverse()}
      keyExtractor={liveRowKey}
      renderItem={({ item }) => <LiveListRow row={item} thread={thread} actions={actions} />}
      initialNumToRender={FIRST_ROWS}
      // Android loses count of the rows that it takes off the screen, and with that the app.
      removeClippedSubviews={false}
      maintainVisibleContentPosition={{
        // What the user reads is kept in place by the end of a message. That of the newest one moves
        // while it is written, so the one before it has to do.
        minIndexForVisible: detached ? 1 : 0,
        autoscrollToTopThreshold: NEAR_END,
      }}
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={16}
      {...userScrollProps(scroll.listHandlers)}
      contentContainerStyle={{
        // The phone turns an inverted list around: all sides change their places.
        paddingTop: props.paddingBottom,
        paddingBottom: props.paddingTop,
        paddingStart: columnPadding.paddingEnd,
        paddingEnd: columnPadding.paddingStart,
      }}
      ListHeaderComponent={props.footer}
      ListFooterComponent={<LoadEarlierPlace>{props.header}</LoadEarlierPlace>}
    />
  );
}
