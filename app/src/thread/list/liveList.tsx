import { NEAR_END } from '@wemblix/client/thread';
import { useSyncExternalStore } from 'react';
import { FlatList } from 'react-native';

import { skipUnchangedRows } from '../../ui/unchangedRows';
import { LoadEarlierPlace } from './listControls';
import { FIRST_ROWS, type LiveListProps } from './liveListProps';
import { LiveListRow } from './liveListRow';
import { liveRowKey } from './threadRows';
import { UprightList } from './uprightList';
import { userScrollProps } from './userScroll';

export const LiveList = (props: LiveListProps) =>
  props.thread.isHeard ? <UprightList {...props} /> : <InvertedList {...props} />;

/** Inverted, so that it starts at the latest message. */
function InvertedList(props: LiveListProps) {
  const { scroll, rows, thread, actions, columnPadding } = props;
  const { detached } = useSyncExternalStore(scroll.subscribe, scroll.state);
  return (
    <FlatList
      {...skipUnchangedRows}
      ref={(list) => scroll.attach(list)}
      inverted
      data={[...rows].reverse()}
      keyExtractor={liveRowKey}
      renderItem={({ item }) => <LiveListRow row={item} thread={thread} actions={actions} />}
      initialNumToRender={FIRST_ROWS}
      // Clipped rows of this list crash the app on Android.
      removeClippedSubviews={false}
      maintainVisibleContentPosition={
        // Without rows, Android would keep the footer in place, and open the chat at its oldest row.
        rows.length > 0
          ? {
              // The row that stays in place must not resize. The latest one grows while it is
              // streamed, so the one before is used once the user has scrolled up.
              minIndexForVisible: detached ? 1 : 0,
              autoscrollToTopThreshold: NEAR_END,
            }
          : undefined
      }
      // Android would scroll to the caret as if the rows weren't rotated, which hides the field.
      scrollsChildToFocus={false}
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={16}
      {...userScrollProps(scroll.listHandlers)}
      contentContainerStyle={{
        // Android rotates an inverted list, which swaps all sides.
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
