/*
 * Renders the bar above the inbox with the account button, a slot for the title, and the actions
 * for activity, search and creating. The account and search buttons navigate by themselves, and
 * the activity button toggles a stored mode that it also reads back to show its state. Creating is
 * left to the caller: the menu only reports which action was chosen. The menu is built from a
 * single table, which also serves to check the ids that come back from it.
 */
import type { MessageKey } from '@wemblix/i18n';
import { router } from 'expo-router';
import type { ReactNode } from 'react';
import { type ImageSourcePropType, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useI18n } from '../appearance/language';
import { useTheme, useThemedStyles } from '../appearance/theme';
import { openFromSettingsSheet } from '../settings/settingsSheet';
import { GlassIconButton } from '../ui/glass';
import { MenuView } from '../ui/menu';
import { Touchable } from '../ui/touchable';
import { toggleActivityMode, useActivityMode } from './homePreferences';
import { createHomeStyles, headerTop, INBOX_ROW } from './homeStyles';

/**
 * A new action added here doesn't compile until `createMenuItems` has an entry for it.
 */
export type CreateAction = 'bot' | 'group' | 'space';

/**
 * The order of the entries is the order in the menu. Labels are message keys rather than finished
 * text, because they can only be translated during rendering, with the current language.
 */
const createMenuItems: Record<CreateAction, { label: MessageKey; icon: ImageSourcePropType }> = {
  bot: { label: 'New bot', icon: require('../../assets/newBot.png') },
  group: { label: 'New group chat', icon: require('../../assets/newGroup.png') },
  space: { label: 'New private space', icon: require('../../assets/newSpace.png') },
};

/**
 * Checks own properties only. With `in`, an inherited name such as `toString` would pass as an
 * action.
 */
const isCreateAction = (id: string): id is CreateAction => Object.hasOwn(createMenuItems, id);

interface InboxHeaderProps {
  /**
   * Shown as is in the account button, whose accessible name is the translated "Account" instead.
   */
  initials: string;
  /** Insets of the inbox column within the window. */
  columnInsets: { left: number; right: number };
  runCreateAction: (action: CreateAction) => void;
  children?: ReactNode;
}

export function InboxHeader(props: InboxHeaderProps) {
  const { initials, columnInsets, runCreateAction, children } = props;
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createHomeStyles);
  // Only the top inset comes from the window. The sides use `columnInsets`, since a column beside
  // another screen needn't touch both window edges. With a left inset of 47, the left padding is
  // 16 + 47 = 63.
  const { top } = useSafeAreaInsets();
  const isActivityMode = useActivityMode();
  return (
    <View
      style={[
        styles.header,
        {
          paddingTop: headerTop(top),
          paddingLeft: INBOX_ROW.paddingHorizontal + columnInsets.left,
          paddingRight: INBOX_ROW.paddingHorizontal + columnInsets.right,
        },
      ]}
    >
      <Touchable
        role="button"
        accessibilityLabel={t('Account')}
        hitSlop={4}
        // The account screen may already be open next to the inbox.
        onPress={() => openFromSettingsSheet(router, '/account')}
        style={styles.circleButton}
      >
        <Text style={styles.initials}>{initials}</Text>
      </Touchable>
      <View style={styles.headerTitle}>{children}</View>
      <View style={styles.headerActions}>
        <GlassIconButton
          android={isActivityMode ? 'notifications' : 'notifications-outline'}
          accessibilityLabel={t('Activity')}
          iconSize={20}
          color={tokens.foreground}
          selected={isActivityMode}
          onPress={() => toggleActivityMode(!isActivityMode)}
        />
        <GlassIconButton
          testID="home-search-button"
          android="search"
          accessibilityLabel={t('Search')}
          iconSize={20}
          color={tokens.foreground}
          onPress={() => router.navigate('/search')}
        />
        <CreateMenu runCreateAction={runCreateAction} />
      </View>
    </View>
  );
}

function CreateMenu({ runCreateAction }: Pick<InboxHeaderProps, 'runCreateAction'>) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createHomeStyles);
  // `Object.entries` types the keys as plain strings, so the link to `CreateAction` is lost here
  // and has to be restored when an item is pressed.
  const actions = Object.entries(createMenuItems).map(([id, { label, icon }]) => ({
    id,
    title: t(label),
    image: icon,
  }));
  // The button inside has no `onPress`: the surrounding menu handles the press. The anchor around
  // it is higher than the button by the gap, which separates the button from the opened menu.
  return (
    <MenuView
      actions={actions}
      style={styles.createMenu}
      onPressAction={({ nativeEvent: { event: id } }) => {
        // The native event delivers any string. The check narrows its type and ignores ids that
        // aren't in the table.
        if (isCreateAction(id)) runCreateAction(id);
      }}
    >
      <View style={styles.createMenuAnchor}>
        <GlassIconButton
          android="add"
          accessibilityLabel={t('Create')}
          iconSize={24}
          color={tokens.foreground}
        />
      </View>
    </MenuView>
  );
}
