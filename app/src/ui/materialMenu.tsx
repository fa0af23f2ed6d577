/*
 * Draws a tree of menu actions as Compose dropdown menus. `Entries` filters and separates the
 * actions of one level, and `Entry` decides for each whether it becomes an item, an inline group
 * or a submenu, which leads back to `Entries` for the level below. The caller holds the open state
 * of the top menu, while each submenu holds its own. A chosen action travels up through the
 * `onChoose` callbacks to the caller.
 */
import type { MenuAction } from '@expo/ui/community/menu';
import {
  DropdownMenu,
  DropdownMenuItem,
  HorizontalDivider,
  Host,
  Icon,
  Text,
} from '@expo/ui/jetpack-compose';
import { fillMaxSize } from '@expo/ui/jetpack-compose/modifiers';
import { type Appearance, type Tokens, tokensForAppearance } from '@wemblix/client/appearance';
import { Fragment, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';

interface MaterialMenuProps {
  isOpen: boolean;
  actions: readonly MenuAction[];
  appearance: Appearance;
  onDismiss: () => void;
  onChoose: (action: MenuAction) => void;
}

/** Android's menu. It opens next to the parent view, and ignores touches while closed. */
export function MaterialMenu(props: MaterialMenuProps) {
  const { isOpen, actions, appearance, onDismiss, onChoose } = props;
  const tokens = tokensForAppearance(appearance);
  // Only this level decides about clipping here: a submenu calls the same hook with its own
  // actions.
  const look = usePopupLook(tokens, actions);
  return (
    <View pointerEvents="none" style={StyleSheet.absoluteFill}>
      <Host colorScheme={appearance} seedColor={tokens.primary} style={styles.fill}>
        <DropdownMenu
          {...look}
          expanded={isOpen}
          onDismissRequest={onDismiss}
          modifiers={[fillMaxSize()]}
        >
          <DropdownMenu.Items>
            <Entries actions={actions} tokens={tokens} onChoose={onChoose} />
          </DropdownMenu.Items>
        </DropdownMenu>
      </Host>
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });

/**
 * Assumed height of one entry, used only to estimate whether a menu is long.
 */
const ENTRY_HEIGHT = 48;
/** Space for the system bars and for the padding of the menu. */
const RESERVED_HEIGHT = 112;

/**
 * Without clipping, the end of a long menu would be below the navigation bar. With it, the popup ignores
 * the height of the status bar: a short one would open in the wrong place.
 */
function usePopupLook(tokens: Tokens, actions: readonly MenuAction[]) {
  const { height } = useWindowDimensions();
  // With a window height of 800, 688 remain: 14 entries need 672 and are not clipped, while 15
  // need 720 and are. Dividers are not counted.
  const isLong = entryCount(actions) * ENTRY_HEIGHT > height - RESERVED_HEIGHT;
  return { color: tokens.popover, properties: { clippingEnabled: isLong } };
}

const isVisible = ({ attributes }: MenuAction) => !attributes?.hidden;

/**
 * Counts the rows that a menu shows at once. An inline group counts as its visible entries, at any
 * depth, while a submenu is a single row until it opens. Two items and an inline group of three
 * give 5; with a submenu instead of the group, they give 3.
 */
const entryCount = (actions: readonly MenuAction[]): number =>
  actions
    .filter(isVisible)
    .map(({ displayInline, subactions }) =>
      displayInline && subactions?.length ? entryCount(subactions) : 1,
    )
    .reduce((sum, count) => sum + count, 0);

interface EntryProps {
  tokens: Tokens;
  onChoose: (action: MenuAction) => void;
}

/**
 * Dividers set an inline group apart from its neighbors: for item, group, item, there is one
 * before the group and one before the last item. Hidden actions are removed first, so `index` and
 * `shown[index - 1]` refer to what is really displayed, and no divider comes first. The key falls
 * back to the title, so siblings without an id need different titles.
 */
const Entries = ({ actions, ...props }: EntryProps & { actions: readonly MenuAction[] }) =>
  actions.filter(isVisible).map((action, index, shown) => (
    <Fragment key={action.id ?? action.title}>
      {(action.displayInline || shown[index - 1]?.displayInline) && index > 0 && (
        <HorizontalDivider color={props.tokens.border} />
      )}
      <Entry action={action} {...props} />
    </Fragment>
  ));

function Entry({ action, ...props }: EntryProps & { action: MenuAction }) {
  const { subactions, displayInline } = action;
  // An empty list of subactions counts as none, so such an action can be chosen like any other.
  if (!subactions?.length)
    return <Item action={action} tokens={props.tokens} onPress={() => props.onChoose(action)} />;
  return displayInline ? (
    <Entries actions={subactions} {...props} />
  ) : (
    <Submenu action={action} subactions={subactions} {...props} />
  );
}

function Submenu(props: EntryProps & { action: MenuAction; subactions: readonly MenuAction[] }) {
  const { action, subactions, tokens, onChoose } = props;
  const [isOpen, setOpen] = useState(false);
  const look = usePopupLook(tokens, subactions);
  return (
    <DropdownMenu {...look} expanded={isOpen} onDismissRequest={() => setOpen(false)}>
      <DropdownMenu.Trigger>
        <Item action={action} tokens={tokens} onPress={() => setOpen(true)} />
      </DropdownMenu.Trigger>
      <DropdownMenu.Items>
        <Entries
          actions={subactions}
          tokens={tokens}
          onChoose={(chosen) => {
            // Closes this level before passing the choice on. In nested submenus, the innermost
            // closes first, then each one around it, and last the caller is told.
            setOpen(false);
            onChoose(chosen);
          }}
        />
      </DropdownMenu.Items>
    </DropdownMenu>
  );
}

interface ItemProps {
  action: MenuAction;
  tokens: Tokens;
  onPress: () => void;
}

function Item({ action, tokens, onPress }: ItemProps) {
  const { title, attributes, state, image } = action;
  const destructive = attributes?.destructive ? tokens.destructive : undefined;
  // A color set on the action wins over the destructive color, which wins over the default. The
  // icon below follows the same order with its own override and default.
  const color = action.titleColor ?? destructive ?? tokens.popoverForeground;
  const iconColor = action.imageColor ?? destructive ?? tokens.mutedForeground;
  return (
    <DropdownMenuItem
      enabled={!attributes?.disabled}
      elementColors={{ textColor: color, trailingIconColor: color }}
      onClick={onPress}
    >
      <DropdownMenuItem.Text>
        <Text>{title}</Text>
      </DropdownMenuItem.Text>
      {image && typeof image !== 'string' && (
        <DropdownMenuItem.LeadingIcon>
          <Icon source={image} size={24} tint={iconColor} />
        </DropdownMenuItem.LeadingIcon>
      )}
      {state === 'on' && (
        <DropdownMenuItem.TrailingIcon>
          <Text>✓</Text>
        </DropdownMenuItem.TrailingIcon>
      )}
    </DropdownMenuItem>
  );
}
