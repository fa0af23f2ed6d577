/*
 * Draws the newest messages in an inverted `FlatList`, whose offset 0 is the visual end of the
 * conversation. Everything with a direction is therefore passed in reverse: rows, paddings, and
 * the header and footer. The shared `scroll` object receives the list through its ref and follows
 * the user through the handlers.
 */
import { NEAR_END } from '@wemblix/client/thread';
import { FlatList } from 'react-native';

import { LoadEarlierPlace } from './listControls';
import { FIRST_ROWS, type LiveListProps } from './liveListProps';
import { LiveListRow } from './liveListRow';
import { liveRowKey } from './threadRows';
import { userScrollProps } from './userScroll';

/** The newest messages. The list is drawn upside down, so that it begins with them. */
export function LiveList(props: LiveListProps) {
  const { scroll, rows, thread, actions, columnPadding } = props;
  // The rows are copied first, because `reverse` would reorder the caller's array in place. Rows
  // a, b, c become c, b, a, so c is drawn lowest, with `props.footer` below it.
  return (
    <FlatList
      ref={(list) => scroll.attach(list)}
      inverted
      data={[...rows].reverse()}
      keyExtractor={liveRowKey}
      renderItem={({ item }) => <LiveListRow row={item} thread={thread} actions={actions} />}
      initialNumToRender={FIRST_ROWS}
      maintainVisibleContentPosition={{
        minIndexForVisible: 0,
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
