import { chatRecord, type InboxChat, inboxItemKey } from '@wemblix/client/inbox';
import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';
import { type GestureResponderEvent, StyleSheet, useWindowDimensions, View } from 'react-native';
import { initialWindowMetrics } from 'react-native-safe-area-context';
import { FirstPictureContext } from '../appearance/firstPicture';
import { readableGutters } from '../appearance/insets';
import { useTheme } from '../appearance/theme';
import { showSavedInbox } from '../chats/savedChats';
import { useToday } from '../platform/today';
import { SelectedChatContext } from './chatRows';
import { activityMode, loadHomePreferences, useCollapsedSections } from './homePreferences';
import { headerHeight } from './homeStyles';
import { InboxListItem } from './inboxList';
import type { InboxUser } from './inboxLoad';
import { useInboxView } from './inboxView';

// The inbox as the device remembers it, drawn before the app is loaded, which takes several times as
// long. It looks like the app's own inbox at its top, and gives place to it without a sign. A tap on a
// chat is kept until that can be opened.

/** How long a tap may take, on a device that is busy loading. */
const TAP_MS = 500;
/** A finger that moves further than this means to scroll. */
const TAP_DISTANCE = 10;

const picture = createObservableStore<InboxUser | null>(null);
/** When and where the last touch began. */
let touch = { at: 0, pageX: 0, pageY: 0 };
let tapped: InboxChat | undefined;
/** The chat whose row shows that the tap was felt, until the picture has gone. */
const tappedId = createObservableStore<string | undefined>(undefined);
let openTapped: ((chat: InboxChat) => void) | undefined;

/** False when there is nothing to draw yet. */
export async function loadFirstInbox(): Promise<boolean> {
  const [saved] = await Promise.all([showSavedInbox(), loadHomePreferences()]);
  // What bots are doing stands first then, and only the server knows it.
  if (!saved || activityMode.getSnapshot()) return false;
  // The device may open the app anew without ending it in between.
  tapped = openTapped = undefined;
  tappedId.set(undefined);
  picture.set(saved.me);
  return true;
}

/**
 * The app has drawn what takes the place of the picture: the inbox, which can open chats, or another
 * screen, which must not be covered.
 */
export function endFirstInbox(openChat?: (chat: InboxChat) => void): void {
  if (!picture.getSnapshot()) return;
  openTapped = openChat;
  if (tapped) openChat?.(tapped);
  tapped = undefined;
  // Not at once: the device may have reported touches that nobody has heard of yet.
  if (openChat) setTimeout(leaveAfterTouch);
  else leave();
}

const leave = () => picture.set(null);

/** A tap that began on the picture ends there too. Only one: whoever keeps tapping has to get on. */
function leaveAfterTouch() {
  const left = touch.at + TAP_MS - Date.now();
  if (left > 0) setTimeout(leave, left);
  else leave();
}

export function FirstInbox() {
  const me = useSyncExternalStore(picture.subscribe, picture.getSnapshot);
  const selectedId = useSyncExternalStore(tappedId.subscribe, tappedId.getSnapshot);
  return (
    me && (
      <FirstPictureContext value>
        <SelectedChatContext value={selectedId}>
          <InboxPicture me={me} />
        </SelectedChatContext>
      </FirstPictureContext>
    )
  );
}

/** More than fit on a phone. */
const DRAWN_ITEMS = 12;
const NO_INSETS = { top: 0, left: 0, right: 0 };

function InboxPicture({ me }: { me: InboxUser }) {
  const { native } = useTheme();
  const { width } = useWindowDimensions();
  const insets = initialWindowMetrics?.insets ?? NO_INSETS;
  const column = readableGutters(width, insets);
  const { collapsed } = useCollapsedSections(me.userId);
  const { items, selectedSpaceId } = useInboxView(me, { collapsed, isSharing: false });
  const day = useToday();
  return (
    // Screen readers wait for what stays.
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      onStartShouldSetResponderCapture={noteTouch}
      onMoveShouldSetResponderCapture={isDrag}
      style={[
        StyleSheet.absoluteFill,
        {
          paddingTop: headerHeight(insets.top),
          paddingLeft: column.left,
          paddingRight: column.right,
          backgroundColor: native.page,
        },
      ]}
    >
      {items.slice(0, DRAWN_ITEMS).map((item) => (
        <InboxListItem
          key={inboxItemKey(item)}
          item={item}
          {...rowContext}
          day={day}
          selectedSpaceId={selectedSpaceId}
        />
      ))}
    </View>
  );
}

/** Leaves the touch to the rows. */
function noteTouch({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) {
  touch = { at: Date.now(), pageX, pageY };
  return false;
}

/** Takes the touch from its row, as a list that scrolls does: the chat must not open. */
const isDrag = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) =>
  Math.hypot(pageX - touch.pageX, pageY - touch.pageY) > TAP_DISTANCE;

const later = () => {};
const rowContext = {
  // Rows without menus.
  sharing: true,
  spaceBusy: false,
  spaceUncertain: false,
  openChat(chat: InboxChat) {
    if (openTapped) {
      picture.set(null);
      openTapped(chat);
    } else {
      tapped = chat;
      tappedId.set(chatRecord(chat).id);
    }
  },
  organizeChat: later,
  runRowAction: later,
  toggleCollapsed: later,
  chooseInboxSpace: later,
  confirmDeleteSpace: later,
  deleteSection: later,
};
