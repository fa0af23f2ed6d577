import { NEAR_END } from '@wemblix/client/thread';
import { FlatList } from 'react-native';

import { MessageRow } from '../messages/messageRow';
import { FIRST_ROWS, type LiveListProps } from './liveListProps';
import type { ThreadRow } from './threadRows';

const keyOf = ({ message }: ThreadRow) => message.id;

/** The newest messages. The list is drawn upside down, so that it begins with them. */
export function LiveList(props: LiveListProps) {
  const { scroll, rows, thread, actions, columnPadding } = props;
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
      {...scroll.listHandlers}
      contentContainerStyle={{
        // The phone turns an inverted list around: all sides change their places.
        paddingTop: props.paddingBottom,
        paddingBottom: props.paddingTop,
        paddingStart: columnPadding.paddingEnd,
        paddingEnd: columnPadding.paddingStart,
      }}
      ListHeaderComponent={props.footer}
      ListFooterComponent={props.header}
    />
  );
}
