/*
 * Computes the width and padding of the message column from the content width and the safe areas.
 */
import { threadColumnPadding } from '@wemblix/client/messages';
import { useContext } from 'react';
import { I18nManager } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { InboxBesideContext, readableGutters } from '../appearance/insets';
import { useSplitView } from '../appearance/splitView';

/** Returns the size of the message column, whose width is limited for readability. */
export function useThreadColumn() {
  const { contentWidth } = useSplitView();
  const { left, right, bottom } = useSafeAreaInsets();
  const isBesideInbox = useContext(InboxBesideContext);
  // Beside the inbox, the left inset counts as 0. With a content width of 800 and gutters of 40
  // each, the column is 720 wide.
  const gutters = readableGutters(contentWidth, { left: isBesideInbox ? 0 : left, right });
  return {
    columnWidth: contentWidth - gutters.left - gutters.right,
    columnPadding: threadColumnPadding(gutters, I18nManager.isRTL),
    bottom,
  };
}
