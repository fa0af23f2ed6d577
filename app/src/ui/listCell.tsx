import { useEffect, useEffectEvent, useRef } from 'react';
import { type CellRendererProps, type LayoutChangeEvent, View } from 'react-native';

interface ListCellProps extends CellRendererProps<unknown> {
  /**
   * For browsers: subscribes to changes that may move the cell although its index stays the same.
   */
  onRowsMoved?: (measure: () => void) => () => void;
}

/**
 * List cell for rows that are reordered. Browsers only report a new size, not a new position:
 * without this, the list would compute visible rows from outdated positions.
 */
export function ListCell({ index, onLayout, onRowsMoved, ...cell }: ListCellProps) {
  const view = useRef<View>(null);
  const reported = useRef<{ index: number; y: number }>(undefined);
  const report = (event: LayoutChangeEvent) => {
    reported.current = { index, y: event.nativeEvent.layout.y };
    onLayout?.(event);
  };
  const measure = useEffectEvent(() => {
    // The first layout is always reported.
    if (!reported.current) return;
    view.current?.measure((x, y, width, height) => {
      if (reported.current?.index === index && reported.current.y === y) return;
      report({ nativeEvent: { layout: { x, y, width, height } } } as LayoutChangeEvent);
    });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new index means a new position.
  useEffect(() => measure(), [index]);
  useEffect(() => onRowsMoved?.(() => measure()), [onRowsMoved]);
  return <View {...cell} ref={view} onLayout={report} />;
}
