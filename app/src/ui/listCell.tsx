import { useEffect, useRef } from 'react';
import { type CellRendererProps, type LayoutChangeEvent, View } from 'react-native';

/**
 * List cell for rows that are reordered. Browsers only report a new size, not a new position:
 * without this, the list would compute visible rows from outdated positions.
 */
export function ListCell({ index, onLayout, ...cell }: CellRendererProps<unknown>) {
  const view = useRef<View>(null);
  const measuredIndex = useRef(index);
  useEffect(() => {
    if (measuredIndex.current === index) return;
    measuredIndex.current = index;
    view.current?.measure((x, y, width, height) => {
      const nativeEvent = { layout: { x, y, width, height } };
      onLayout?.({ nativeEvent } as LayoutChangeEvent);
    });
  }, [index, onLayout]);
  return <View {...cell} ref={view} onLayout={onLayout} />;
}
