/*
 * Shows the name of the active organization above the inbox, with a menu to switch to another, and
 * provides the pane that fills the space beside the inbox. The menu's entries and the name are
 * both derived from the organization list and the selected space. A chosen entry comes back as an
 * action id, which is resolved against the same list before the switch. Errors while rendering the
 * title stay within its boundary.
 */
import { t } from '@wemblix/i18n';
import type { OrganizationList } from '@wemblix/schema/contract';
import { useState } from 'react';
import { Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useI18n } from '../appearance/language';
import { useTheme, useThemedStyles } from '../appearance/theme';
import { RenderBoundary } from '../monitoring/renderBoundary';
import { showAlert } from '../platform/alerts';
import { useSelectedSpaceId } from '../session/selectedSpace';
import { switchOrganization } from '../spaces/organizationSwitching';
import {
  activeOrganization,
  organizationForAction,
  organizationSwitchActions,
} from '../spaces/organizations';
import { MenuView } from '../ui/menu';
import { NativeSymbol } from '../ui/symbol';
import { mayLeaveScreens } from '../ui/unsavedWork';
import { createHomeStyles } from './homeStyles';

/** Switches to the organization selected in the menu of `organizationSwitchActions`. */
async function chooseOrganization(list: OrganizationList, actionId: string): Promise<void> {
  // The menu reports only an id. One that matches no organization in the list is ignored, and so
  // is the organization that is already active.
  const organization = organizationForAction(list, actionId);
  if (!organization || organization === activeOrganization(list)) return;
  // Asked before the switch begins, so a user who wants to keep unsaved changes stays in the
  // current organization.
  if (!(await mayLeaveScreens())) return;
  // A rejected switch counts like one that resolves to false: both lead to the same alert.
  const isThere = await switchOrganization(organization, list).catch(() => false);
  if (!isThere) void showAlert(t('Could not switch spaces'), t('Try again.'));
}

/**
 * Applies even where there is more room: a measured width of 180 limits the title to 180, one of
 * 400 to 220.
 */
const MAX_TITLE_WIDTH = 220;

/** Name of the organization with a menu to switch; hidden if the user has only one. */
export const OrganizationTitleMenu = ({ list }: { list?: OrganizationList }) => (
  <RenderBoundary record={list} operation="inbox.render">
    <TitleMenu list={list} />
  </RenderBoundary>
);

function TitleMenu({ list }: { list?: OrganizationList }) {
  const { native } = useTheme();
  const styles = useThemedStyles(createHomeStyles);
  // A menu is as wide as its content: limit the title to the available width.
  const [room, setRoom] = useState(MAX_TITLE_WIDTH);
  const spaceId = useSelectedSpaceId();
  const actions = organizationSwitchActions(list, spaceId);
  const active = activeOrganization(list, spaceId);
  // Stands below the hooks, since React needs them to run in the same order on each render,
  // including those without a list.
  if (!list || !active || actions.length === 0) return null;
  // The outer view is measured, not the menu: the menu's width depends on `room`, so measuring it
  // would make the limit depend on itself.
  return (
    <View
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}
      style={styles.titleMenuPlace}
    >
      <View style={styles.titleMenuBalance} />
      <MenuView
        actions={actions}
        onPressAction={({ nativeEvent }) => void chooseOrganization(list, nativeEvent.event)}
      >
        <View
          accessible
          tabIndex={0}
          role="button"
          accessibilityLabel={active.name}
          testID="organization-menu"
          style={[styles.titleMenu, { maxWidth: Math.min(room, MAX_TITLE_WIDTH) }]}
        >
          <Text numberOfLines={1} style={styles.titleMenuName}>
            {active.name}
          </Text>
          <NativeSymbol android="chevron-down" size={12} color={native.secondaryLabel} />
        </View>
      </MenuView>
    </View>
  );
}

/** Placeholder next to the inbox while no chat is open. */
export function PickChatPane() {
  const { t } = useI18n();
  const styles = useThemedStyles(createHomeStyles);
  // The pane has no header or other frame of its own, so it keeps clear of the screen's insets on
  // all four sides.
  const { top, right, bottom, left } = useSafeAreaInsets();
  const padding = {
    paddingTop: top,
    paddingRight: right,
    paddingBottom: bottom,
    paddingLeft: left,
  };
  return (
    <View style={[styles.page, styles.centred, padding]}>
      <Text style={styles.pickChat}>{t('Pick a chat')}</Text>
    </View>
  );
}
