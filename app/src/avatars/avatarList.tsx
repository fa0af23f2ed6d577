import { type ReactElement, useState } from 'react';
import { FlatList, type FlatListProps } from 'react-native';

import { RenderBoundary } from '../monitoring/renderBoundary';
import { ListCell } from '../ui/listCell';
import { skipUnchangedRows } from '../ui/unchangedRows';
import { noteAvatarScroll } from './animationClock';
import { AvatarRow, AvatarViewportScope, createRowVisibility } from './avatarVisibility';

interface AvatarListProps<Item>
  extends Omit<
    FlatListProps<Item>,
    'renderItem' | 'keyExtractor' | 'CellRendererComponent' | 'onScroll'
  > {
  keyExtractor: (item: Item) => string;
  renderRow: (item: Item) => ReactElement;
  /** Name of the operation in error reports about a row. */
  operation: string;
}

/** List of chats or bots. Renders only rows near the screen, and animates only visible avatars. */
export function AvatarList<Item>({
  keyExtractor,
  renderRow,
  operation,
  ...list
}: AvatarListProps<Item>) {
  const [visibleRows] = useState(createRowVisibility);
  return (
    <AvatarViewportScope viewport={visibleRows.viewport}>
      <FlatList
        {...skipUnchangedRows}
        // Two screens each way. A search would rerender the default of ten with each letter.
        windowSize={5}
        // On Android, clipped views can crash the app.
        removeClippedSubviews={false}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        {...list}
        {...visibleRows.listProps}
        onScroll={noteAvatarScroll}
        keyExtractor={keyExtractor}
        CellRendererComponent={ListCell}
        renderItem={({ item }) => (
          <AvatarRow id={keyExtractor(item)}>
            <RenderBoundary record={item} operation={operation}>
              {renderRow(item)}
            </RenderBoundary>
          </AvatarRow>
        )}
      />
    </AvatarViewportScope>
  );
}
