import { useEffect, useRef } from 'react';
import { type CellRendererProps, type LayoutChangeEvent, View } from 'react-native';

/**
 * A row of a list whose rows change places. Browsers tell when a row has another size, but not when it
 * lies elsewhere: the list would go on with the old place, and be wrong about what is in view.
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
