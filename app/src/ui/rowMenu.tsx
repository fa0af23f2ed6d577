import { type ReactNode, useRef } from 'react';
import { type PressableProps, StyleSheet, View } from 'react-native';

import { type MenuAction, type MenuComponentRef, MenuView } from './menu';

/** Props that make a pressable open the menu. */
type RowMenuTrigger = Pick<
  PressableProps,
  'onLongPress' | 'accessibilityActions' | 'onAccessibilityAction'
>;

interface RowMenuProps {
  title: string;
  actions: MenuAction[];
  /** Receives the id of the selected action. */
  onAction: (id: string) => void;
  /** Renders the row, which spreads the trigger props on its pressable. */
  children: (trigger: RowMenuTrigger) => ReactNode;
}

const idOf = ({ id, title }: MenuAction) => id ?? title;

/** Accessibility actions are a flat list: entries of submenus get the submenu's title as prefix. */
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
 * Opens a menu when a row is pressed long. The menu is a sibling of the row, since a pressable row
 * doesn't pass presses to its parent.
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
