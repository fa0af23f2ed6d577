/*
 * Holds the measurements and theme-dependent styles of the inbox: one style sheet for the list's
 * content and one for the screen around it. Sizes that must agree in several places are constants,
 * and both factories and the header functions compute from them. For example, the anchor of the
 * create menu is 40 + 6 = 46 high, and the menu's bottom margin of -6 takes the gap back, so the
 * button still occupies 40 in the header's layout. The factories take a theme and have no other
 * input, so colors change only with the theme.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { StyleSheet } from 'react-native';

import type { Theme } from '../appearance/theme';

/** Distance between the button for new chats and its menu. */
export const CREATE_MENU_GAP = 6;

/**
 * The header also uses this horizontal padding, which lines its controls up with the edge of the
 * rows. A change here therefore moves both.
 */
export const INBOX_ROW = { paddingHorizontal: 16, gap: 12 };
/** Used in panes that are narrower than most phones. */
export const COMPACT_INBOX_ROW = { paddingHorizontal: 12, gap: 10 };
/**
 * With an avatar of this size, the text of a row starts 16 + 62 + 12 = 90 from the edge, and 12 +
 * 62 + 10 = 84 in a compact row.
 */
export const ROW_AVATAR_SIZE = 62;

/** Padding of the strip of pinned chats, and of each tile. */
export const PINNED_STRIP_PADDING = 8;
/**
 * Comes on top of the strip's own padding, so the content of the first tile starts 8 + 4 = 12 from
 * the edge. In a strip 360 wide, each tile gets (360 - 16) / 3, about 114.7, and its content 8
 * less, about 106.7.
 */
export const PINNED_TILE_PADDING = 4;

/**
 * Minimum height of headings and menus, and the exact size of the round header button.
 * `headerHeight` counts on it, so a taller control in the header would make that result too small.
 * The group of header actions arrives at the same height with a 40 high menu button and a padding
 * of 2 above and below.
 */
const TOUCH_SIZE = 44;

/**
 * Used both as the header's real bottom padding and in `headerHeight`, so that the computed height
 * follows the layout.
 */
const HEADER_BOTTOM = 10;
/**
 * The selected row is inset by this margin and loses the same amount of padding: 12 + 4 is again
 * the 16 of `INBOX_ROW`, so its content doesn't move when it is selected. A margin above 16 would
 * make the padding negative.
 */
const selectedMargin = 12;

/** Top of the header's controls; `covered` is the height of the status bar. */
export const headerTop = (covered: number) => Math.max(covered, 20) + 8;
/**
 * With a status bar of 47 this is 55 + 44 + 10 = 109. Without one, the minimum of 20 applies and
 * the result is 28 + 44 + 10 = 82.
 */
export const headerHeight = (covered: number) => headerTop(covered) + TOUCH_SIZE + HEADER_BOTTOM;

/** Styles of the list's content. */
export function createRowStyles({ native, tokens }: Theme) {
  // Shared by the section toggles and the archived row, which keeps their text on one line
  // vertically. `as const` keeps values such as `'row'` as literal types; as plain strings they
  // wouldn't fit the style types.
  const heading = {
    minHeight: TOUCH_SIZE,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 16,
    paddingTop: 12,
    paddingBottom: 4,
  } as const;
  // Variants such as `compactRow`, `previewUnread` and `spaceTitleSelected` contain only the
  // differences, so they have to come after their base style in a style array. Within an entry,
  // later keys likewise override what `typeScale` spreads in. The pinned tiles take a third of the
  // width each and include their padding in it; a `gap` between them would push the third tile
  // onto the next line.
  return StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', paddingVertical: 14, ...INBOX_ROW },
    compactRow: COMPACT_INBOX_ROW,
    rowSelected: {
      marginHorizontal: selectedMargin,
      paddingHorizontal: INBOX_ROW.paddingHorizontal - selectedMargin,
      borderRadius: 12,
      overflow: 'hidden',
      backgroundColor: native.fillPressed,
    },
    rowText: { flex: 1, gap: 3 },
    rowLine: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    name: { flex: 1, ...typeScale.cardTitle, color: native.label },
    role: { fontWeight: fontWeight.regular, color: native.secondaryLabel },
    time: { ...typeScale.caption, color: native.tertiaryLabel },
    unreadDot: { width: 8, height: 8, borderRadius: 4, backgroundColor: tokens.unread },
    preview: { ...typeScale.secondary, color: native.secondaryLabel },
    previewUnread: { fontWeight: fontWeight.semibold, color: native.label },

    pinnedTiles: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      paddingHorizontal: PINNED_STRIP_PADDING,
      paddingTop: 4,
      paddingBottom: 12,
    },
    pinnedTile: {
      width: `${100 / 3}%`,
      alignItems: 'center',
      gap: 4,
      paddingVertical: 8,
      paddingHorizontal: PINNED_TILE_PADDING,
      borderRadius: 16,
      overflow: 'hidden',
    },
    pinnedTileSelected: { backgroundColor: native.fillPressed },
    pinnedName: {
      fontSize: 13,
      fontWeight: fontWeight.medium,
      color: native.secondaryLabel,
      textAlign: 'center',
    },
    pinnedNameUnread: { fontWeight: '700', color: native.label },

    spaceHeading: {
      flexDirection: 'row',
      alignItems: 'center',
      paddingTop: 8,
    },
    spaceSelect: {
      flex: 1,
      minHeight: TOUCH_SIZE,
      justifyContent: 'center',
      paddingHorizontal: 16,
    },
    spaceTitle: { fontSize: 14, fontWeight: fontWeight.semibold, color: native.secondaryLabel },
    spaceTitleSelected: { color: native.label },

    sectionHeading: { flexDirection: 'row', alignItems: 'center' },
    moreButton: { paddingEnd: 4 },
    sectionToggle: { ...heading, flex: 1 },
    // Aligns the menu with the title.
    sectionMenu: { top: 4 },
    sectionTitle: { flexShrink: 1, ...typeScale.secondary, color: native.secondaryLabel },
    sectionCount: {
      ...typeScale.caption,
      color: native.tertiaryLabel,
      fontVariant: ['tabular-nums'],
    },
    archivedRow: heading,

    firstBot: {
      alignSelf: 'center',
      alignItems: 'center',
      gap: 16,
      marginTop: 56,
      padding: 16,
      borderRadius: 16,
      overflow: 'hidden',
    },
    firstBotText: { fontSize: 16, color: native.secondaryLabel, textAlign: 'center' },
  });
}

/** Styles of the home screen around the list. */
export const createHomeStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    page: { flex: 1, backgroundColor: native.page },
    centred: { flex: 1, alignItems: 'center', justifyContent: 'center' },
    pickChat: { ...typeScale.secondary, color: native.secondaryLabel, textAlign: 'center' },

    header: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
      paddingBottom: HEADER_BOTTOM,
    },
    headerTitle: { flex: 1 },
    circleButton: {
      width: TOUCH_SIZE,
      height: TOUCH_SIZE,
      borderRadius: TOUCH_SIZE / 2,
      alignItems: 'center',
      justifyContent: 'center',
      overflow: 'hidden',
      backgroundColor: native.fillPressed,
    },
    initials: { fontSize: 15, fontWeight: fontWeight.semibold, color: native.label },
    headerActions: {
      flexDirection: 'row',
      padding: 2,
      borderRadius: 22,
      backgroundColor: native.fillPressed,
    },
    createMenu: { marginBottom: -CREATE_MENU_GAP },
    createMenuAnchor: { height: 40 + CREATE_MENU_GAP, paddingBottom: CREATE_MENU_GAP },

    titleMenuPlace: { flexDirection: 'row', justifyContent: 'center' },
    /** Balances the wider right side of the header, but shrinks for a long title. */
    titleMenuBalance: { width: 80, flexShrink: 1 },
    titleMenu: {
      minHeight: TOUCH_SIZE,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 4,
      paddingHorizontal: 8,
    },
    titleMenuName: {
      flexShrink: 1,
      ...typeScale.body,
      fontWeight: fontWeight.semibold,
      color: native.label,
    },

    error: {
      ...typeScale.secondary,
      color: tokens.destructive,
      paddingHorizontal: 16,
      paddingVertical: 4,
    },
    recoveryAction: { minHeight: TOUCH_SIZE, justifyContent: 'center', paddingHorizontal: 16 },
    unsettled: { opacity: 0 },
    filled: { flexGrow: 1 },
    errorState: {
      flex: 1,
      alignItems: 'center',
      justifyContent: 'center',
      gap: 12,
      paddingHorizontal: 32,
      // Slightly above the center.
      paddingBottom: 210,
    },
    errorIcon: { opacity: 0.75 },
    errorTitle: {
      fontSize: 17,
      fontWeight: fontWeight.semibold,
      color: native.label,
      textAlign: 'center',
    },
    errorDetail: {
      fontSize: 15,
      lineHeight: 20,
      color: native.secondaryLabel,
      textAlign: 'center',
    },
    activitySection: {
      marginBottom: 4,
      borderBottomWidth: StyleSheet.hairlineWidth,
      borderBottomColor: native.fillPressed,
    },
  });
