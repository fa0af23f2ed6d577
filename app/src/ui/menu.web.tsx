/*
 * Builds a popup menu for browsers from React Native views. `MenuView` holds the open state and
 * mounts a `MenuPopup`, which measures its trigger and itself, places itself next to the trigger
 * and handles the focus. Its entries are rendered recursively: an inline group joins the list
 * around it, while a submenu is another `MenuPopup` with the entry as its trigger. All levels
 * share the `onChoose` of `MenuView`, so a choice at any depth ends the whole menu.
 */
import type { MenuAction, MenuComponentProps, MenuComponentRef } from '@expo/ui/community/menu';
import { tokensForAppearance } from '@wemblix/client/appearance';
import {
  Fragment,
  type KeyboardEvent,
  type Ref,
  type RefObject,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import {
  Image,
  Pressable,
  ScrollView,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
} from 'react-native';

import { useResolvedAppearance } from '../appearance/theme';
import { menuPlacement, type Rectangle } from './menuPlacement';
import { Modal } from './modal';
import { Touchable } from './touchable';

export type { MenuAction, MenuComponentRef };

/** Opens a menu when its child is pressed. The child is focusable and has role and label. */
export function MenuView({
  ref,
  onPressAction,
  onOpenMenu,
  onCloseMenu,
  shouldOpenOnLongPress,
  ...props
}: Omit<MenuComponentProps, 'colorScheme'> & { ref?: Ref<MenuComponentRef> }) {
  const appearance = useResolvedAppearance();
  // The popup measures this view to find its place.
  const trigger = useRef<View>(null);
  const [isOpen, setOpen] = useState(false);

  const open = () => {
    // A press or `show` while the menu is open must not report a second opening.
    if (isOpen) return;
    setOpen(true);
    onOpenMenu?.();
  };
  const close = () => {
    setOpen(false);
    onCloseMenu?.();
  };
  useImperativeHandle(ref, () => ({ show: open }));

  return (
    <View style={props.style} testID={props.testID}>
      <Pressable
        ref={trigger}
        tabIndex={-1}
        accessible={false}
        onPress={shouldOpenOnLongPress ? undefined : open}
        onLongPress={shouldOpenOnLongPress ? open : undefined}
      >
        {props.children}
      </Pressable>
      {isOpen && (
        <MenuPopup
          trigger={trigger}
          actions={props.actions}
          appearance={appearance}
          onDismiss={close}
          onChoose={(action) => {
            // The action is reported first, so `onPressAction` runs before `onCloseMenu`. Closing
            // unmounts the popup and with it any open submenus, which therefore needn't be closed
            // one by one.
            onPressAction?.({ nativeEvent: { event: action.id ?? action.title } });
            close();
          }}
        />
      )}
    </View>
  );
}

interface EntryProps {
  appearance: string;
  onChoose: (action: MenuAction) => void;
}

interface MenuPopupProps extends EntryProps {
  trigger: RefObject<View | null>;
  actions: readonly MenuAction[];
  onDismiss: () => void;
}

/**
 * Rendered in two stages, since the place depends on sizes known only after layout. First the menu
 * is laid out invisibly, while `anchor` and `size` are still undefined. Once both are set,
 * `menuPlacement` positions it and it becomes visible.
 */
function MenuPopup({ trigger, actions, onDismiss, ...entryProps }: MenuPopupProps) {
  const window = useWindowDimensions();
  const menu = useRef<View>(null);
  const [anchor, setAnchor] = useState<Rectangle>();
  const [size, setSize] = useState<{ width: number; height: number }>();
  const tokens = tokensForAppearance(entryProps.appearance);
  useEffect(() => {
    trigger.current?.measureInWindow((x, y, width, height) => setAnchor({ x, y, width, height }));
  }, [trigger]);

  return (
    <Modal transparent animationType="none" onRequestClose={onDismiss}>
      <Pressable aria-hidden tabIndex={-1} style={styles.outside} onPress={onDismiss} />
      <View
        ref={menu}
        role="menu"
        onLayout={({ nativeEvent }) => {
          // `size` is unset only before the first layout, so the first entry gets the focus once
          // on opening. Later layouts, such as after a resize, update the size but leave the focus
          // where the user moved it.
          if (!size) entriesOf(menu.current)[0]?.focus();
          setSize(nativeEvent.layout);
        }}
        style={[
          styles.menu,
          {
            backgroundColor: tokens.popover,
            borderColor: tokens.glassStroke,
            maxHeight: window.height - 16,
          },
          anchor && size ? menuPlacement(anchor, size, window) : styles.unmeasured,
        ]}
        {...{ onKeyDown: moveFocus }}
      >
        <ScrollView contentContainerStyle={styles.entries}>
          <MenuEntries actions={actions} {...entryProps} />
        </ScrollView>
      </View>
    </Modal>
  );
}

/** The arrow keys move the focus between entries, as in other browser menus. */
function moveFocus(event: KeyboardEvent) {
  // Undefined for other keys, which keep their usual effect.
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step) return;
  // Otherwise, the arrow key would also scroll.
  event.preventDefault();
  const entries = entriesOf(event.currentTarget);
  const current = entries.indexOf(document.activeElement as HTMLElement);
  // Wraps around at both ends. With three entries, down from the last gives 3 % 3 = 0, and up from
  // the first gives -1, which `at` reads as the last. If no entry has the focus, `current` is -1
  // and down goes to the first. Without entries, the index is NaN and nothing happens.
  entries.at((current + step) % entries.length)?.focus();
}

/**
 * Entries in document order, which is the order the arrow keys follow. They are looked up anew
 * each time, so the list matches what is rendered.
 */
const entriesOf = (menu: unknown) => [
  ...(menu as HTMLElement).querySelectorAll<HTMLElement>('[tabindex="0"]'),
];

/**
 * Hidden actions are removed before `index` is used, so a divider is never first and the previous
 * entry is the one displayed. A divider comes before an inline group and before the entry that
 * follows it.
 */
const MenuEntries = ({ actions, ...props }: EntryProps & { actions: readonly MenuAction[] }) =>
  actions
    .filter(({ attributes }) => !attributes?.hidden)
    .map((action, index, shown) => (
      <Fragment key={action.id ?? action.title}>
        {(action.displayInline || shown[index - 1]?.displayInline) && index > 0 && (
          <View
            style={[
              styles.divider,
              { backgroundColor: tokensForAppearance(props.appearance).border },
            ]}
          />
        )}
        <MenuEntry action={action} {...props} />
      </Fragment>
    ));

function MenuEntry({ action, ...props }: EntryProps & { action: MenuAction }) {
  const { title, subactions, displayInline, attributes, state, image } = action;
  // Place for the submenu, which opens next to this entry rather than next to the menu's trigger.
  const entry = useRef<View>(null);
  const [isOpen, setOpen] = useState(false);
  const tokens = tokensForAppearance(props.appearance);

  // Must stay below the hooks, which React needs in the same order on each render. An inline group
  // has no row of its own, so its title isn't shown.
  if (subactions?.length && displayInline) return <MenuEntries actions={subactions} {...props} />;

  // A color set on the action comes before the destructive one, and the theme's default comes
  // last.
  const destructive = attributes?.destructive ? tokens.destructive : undefined;
  const color = action.titleColor ?? destructive ?? tokens.popoverForeground;
  // An action with a `state` is announced as a radio item, checked only for 'on'; one without is a
  // plain item. Pressing an entry with subactions opens its submenu and chooses nothing, and its
  // arrow takes the place of a check mark.
  return (
    <>
      <Touchable
        ref={entry}
        role={(state ? 'menuitemradio' : 'menuitem') as 'menuitem'}
        accessibilityLabel={title}
        aria-checked={state && state === 'on'}
        disabled={attributes?.disabled}
        onPress={() => (subactions?.length ? setOpen(true) : props.onChoose(action))}
        style={[styles.entry, attributes?.disabled && styles.disabled]}
      >
        {image && typeof image !== 'string' && (
          <Image
            source={image}
            style={[
              styles.icon,
              { tintColor: action.imageColor ?? destructive ?? tokens.mutedForeground },
            ]}
          />
        )}
        <Text style={[styles.title, { color }]}>{title}</Text>
        {Boolean(subactions?.length) && <Text style={{ color }}>▸</Text>}
        {!subactions?.length && state === 'on' && <Text style={{ color }}>✓</Text>}
      </Touchable>
      {isOpen && subactions && (
        <MenuPopup
          trigger={entry}
          actions={subactions}
          {...props}
          onDismiss={() => setOpen(false)}
        />
      )}
    </>
  );
}

/**
 * `unmeasured` uses opacity because the menu must still be laid out to report its size, and its
 * first entry must be able to take the focus.
 */
const styles = StyleSheet.create({
  outside: { ...StyleSheet.absoluteFill, cursor: 'auto' },
  menu: {
    position: 'absolute',
    minWidth: 160,
    maxWidth: 320,
    borderRadius: 8,
    borderWidth: 1,
    boxShadow: '0 2px 6px rgba(0, 0, 0, 0.15), 0 6px 20px rgba(0, 0, 0, 0.2)',
  },
  unmeasured: { opacity: 0 },
  entries: { paddingVertical: 8 },
  entry: {
    minHeight: 48,
    paddingHorizontal: 16,
    paddingVertical: 8,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
  },
  disabled: { opacity: 0.38 },
  icon: { width: 24, height: 24 },
  title: { flex: 1, fontSize: 16 },
  divider: { height: StyleSheet.hairlineWidth, marginVertical: 8 },
});
