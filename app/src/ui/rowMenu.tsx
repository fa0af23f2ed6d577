import { type ReactNode, useRef } from 'react';
import { type PressableProps, StyleSheet, View } from 'react-native';

import { type MenuAction, type MenuComponentRef, MenuView } from './menu';

/** What a row needs to open its menu. */
type RowMenuTrigger = Pick<
  PressableProps,
  'onLongPress' | 'accessibilityActions' | 'onAccessibilityAction'
>;

interface RowMenuProps {
  title: string;
  actions: MenuAction[];
  /** Gets the id of what was chosen. */
  onAction: (id: string) => void;
  /** Draws the row, which spreads the trigger on what is pressed. */
  children: (trigger: RowMenuTrigger) => ReactNode;
}

const idOf = ({ id, title }: MenuAction) => id ?? title;

/** Screen readers list what can be done with a row: they get each entry without its submenu. */
const accessibilityActions = (
  actions: MenuAction[],
  parent = '',
): { name: string; label: string }[] =>
  actions
    .filter(({ attributes }) => !attributes?.hidden && !attributes?.disabled)
    .flatMap((action) =>
      action.subactions?.length
        ? accessibilityActions(action.subactions, `${action.title}: `)
        : { name: idOf(action), label: parent + action.title },
    );

/**
 * A row that opens a menu on a long press. The menu stands below the row, not around it: a row that
 * takes presses keeps them all to itself.
 */
export function RowMenu({ title, actions, onAction, children }: RowMenuProps) {
  const menu = useRef<MenuComponentRef>(null);
  return (
    <View>
      {children({
        onLongPress: () => menu.current?.show(),
        accessibilityActions: accessibilityActions(actions),
        onAccessibilityAction: ({ nativeEvent }) => onAction(nativeEvent.actionName),
      })}
      <MenuView
        ref={menu}
        title={title}
        actions={actions}
        onPressAction={({ nativeEvent }) => onAction(nativeEvent.event)}
        style={styles.anchor}
      >
        <View style={styles.point} />
      </MenuView>
    </View>
  );
}

const styles = StyleSheet.create({
  anchor: { position: 'absolute', bottom: 0, start: 16, pointerEvents: 'none' },
  point: { width: 1, height: 1 },
});
