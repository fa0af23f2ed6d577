/*
 * Renders a fixed window of the conversation instead of its live end. `usePinnedPage` supplies the
 * view state and a `page` object, which is told the expected message IDs, gets the scroll view and
 * handles its scroll events. The content that belongs after the newest message appears only once
 * the window reaches it.
 */
import { threadWindowMessages } from '@wemblix/client/thread';
import { useLayoutEffect, useState } from 'react';
import { ActivityIndicator, ScrollView } from 'react-native';

import { useMobileTokens } from '../../appearance/theme';
import { MessageRow } from '../../messages/messageRow';
import { usePinnedPage } from '../history/historyPaging';
import type { PinnedWindow } from '../history/threadHistory';
import { HEADER_CLEARANCE, JUMP_BUTTON_MARGIN, JUMP_BUTTON_SIZE } from './listControls';
import type { ThreadMessageListProps } from './threadMessageList';
import { userScrollProps } from './userScroll';

type PinnedPageProps = ThreadMessageListProps & { pinned: PinnedWindow };

/** The messages around a jump target. */
export function PinnedPage(props: PinnedPageProps) {
  const { history, pinned, rows, thread, actions, columnPadding, bottomInset } = props;
  const { mutedForeground } = useMobileTokens();
  const [view, page] = usePinnedPage({
    history,
    clearance: HEADER_CLEARANCE.anchor,
    setError: props.setError,
    showLatest: props.showLatest,
  });
  // Created once per mount, so that the rows keep getting the same object; a later `actions` prop
  // has no effect until the page is mounted again. `layout` is replaced here because the rows of
  // this page report their layout for the jump.
  const [rowActions] = useState(() => ({ ...actions, layout: page.layoutJumpRow }));

  const { newerCursor } = pinned;
  const shown = threadWindowMessages(
    rows.map(({ message }) => message),
    newerCursor,
  );
  // The helper returns messages, so their IDs lead back to the rows with all their computed props.
  const ids = new Set(shown.map(({ id }) => id));
  const windowRows = rows.filter(({ message }) => ids.has(message.id));
  // A layout effect, so that `page` knows the IDs before the browser or device paints the rows.
  useLayoutEffect(() => page.expect(ids), [page, ids]);

  // A null cursor means that nothing newer is left to load.
  const isWhole = newerCursor === null;
  return (
    <ScrollView
      ref={(view) => page.attach(view)}
      // Earlier messages are inserted below the button, which therefore can't be the scroll anchor.
      maintainVisibleContentPosition={{ minIndexForVisible: props.loadEarlierControl ? 1 : 0 }}
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={16}
      {...userScrollProps(page.handlers)}
      contentContainerStyle={[
        {
          paddingTop: HEADER_CLEARANCE.padding,
          paddingBottom: bottomInset + JUMP_BUTTON_MARGIN + JUMP_BUTTON_SIZE + 16,
        },
        columnPadding,
      ]}
    >
      {props.loadEarlierControl}
      {windowRows.map((row, index) => (
        <MessageRow
          key={row.message.id}
          {...row}
          thread={thread}
          actions={rowActions}
          highlighted={row.message.id === view.highlightedMessageId}
          enableJump
          index={index}
        />
      ))}
      {isWhole && props.failedSendBubbles}
      {props.errorNotice}
      {isWhole && props.workingFooter}
      {!isWhole && view.loadingNewer && (
        <ActivityIndicator color={mutedForeground} style={{ marginVertical: 12 }} />
      )}
    </ScrollView>
  );
}
