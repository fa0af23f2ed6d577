import { chatRecord, type InboxChat, inboxItemKey } from '@wemblix/client/inbox';
import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';
import { type GestureResponderEvent, StyleSheet, useWindowDimensions, View } from 'react-native';
import { initialWindowMetrics } from 'react-native-safe-area-context';
import { FirstPictureContext } from '../appearance/firstPicture';
import { readableGutters } from '../appearance/insets';
import { NavigationBarScrim } from '../appearance/systemBars';
import { useTheme } from '../appearance/theme';
import { showSavedInbox } from '../chats/savedChats';
import { useToday } from '../platform/today';
import { SelectedChatContext } from './chatRows';
import { activityMode, loadHomePreferences, useCollapsedSections } from './homePreferences';
import { headerHeight } from './homeStyles';
import { InboxListItem } from './inboxList';
import type { InboxUser } from './inboxLoad';
import { useInboxView } from './inboxView';

// Renders the cached inbox at startup, before the app has loaded, which takes several times as
// long. It looks like the top of the real inbox, which then replaces it. A tap on a chat is
// remembered until the chat can be opened.

/** Maximum duration of a tap on a busy device. */
const TAP_MS = 500;
/** A touch that moves further than this is a scroll. */
const TAP_DISTANCE = 10;

const cachedUser = createObservableStore<InboxUser | null>(null);
/** Start of the last touch. */
let touch = { at: 0, pageX: 0, pageY: 0 };
let tapped: InboxChat | undefined;
/** The tapped chat, highlighted until the real inbox is visible. */
const tappedId = createObservableStore<string | undefined>(undefined);
let openTapped: ((chat: InboxChat) => void) | undefined;

/** Resolves to false if there is no cached inbox. */
export async function loadFirstInbox(): Promise<boolean> {
  const [saved] = await Promise.all([showSavedInbox(), loadHomePreferences()]);
  // In activity mode, the inbox starts with the bots' activity, which isn't cached.
  if (!saved || activityMode.getSnapshot()) return false;
  // Android may restart the app within the same process.
  tapped = openTapped = undefined;
  tappedId.set(undefined);
  cachedUser.set(saved.me);
  return true;
}

/**
 * Called when the app has rendered its first screen: the inbox, which can open chats, or another
 * screen, which must not be covered.
 */
export function endFirstInbox(openChat?: (chat: InboxChat) => void): void {
  if (!cachedUser.getSnapshot()) return;
  openTapped = openChat;
  if (tapped) openChat?.(tapped);
  tapped = undefined;
  // Not immediately: touch events may still be queued.
  if (openChat) setTimeout(hideAfterTouch);
  else hide();
}

const hide = () => cachedUser.set(null);

/** Waits until a touch that started on the cached inbox has ended, but not for further ones. */
function hideAfterTouch() {
  const left = touch.at + TAP_MS - Date.now();
  if (left > 0) setTimeout(hide, left);
  else hide();
}

export function FirstInbox() {
  const me = useSyncExternalStore(cachedUser.subscribe, cachedUser.getSnapshot);
  const selectedId = useSyncExternalStore(tappedId.subscribe, tappedId.getSnapshot);
  return (
    me && (
      <FirstPictureContext value>
        <SelectedChatContext value={selectedId}>
          <CachedInbox me={me} />
        </SelectedChatContext>
      </FirstPictureContext>
    )
  );
}

/** More than fit on a phone. */
const RENDERED_ITEMS = 12;
const NO_INSETS = { top: 0, left: 0, right: 0 };

function CachedInbox({ me }: { me: InboxUser }) {
  const { native } = useTheme();
  const { width } = useWindowDimensions();
  const insets = initialWindowMetrics?.insets ?? NO_INSETS;
  const column = readableGutters(width, insets);
  const { collapsed } = useCollapsedSections(me.userId);
  const { items, selectedSpaceId } = useInboxView(me, { collapsed, isSharing: false });
  const day = useToday();
  return (
    // Screen readers wait for the real inbox.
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
      {items.slice(0, RENDERED_ITEMS).map((item) => (
        <InboxListItem
          key={inboxItemKey(item)}
          item={item}
          {...rowContext}
          day={day}
          selectedSpaceId={selectedSpaceId}
        />
      ))}
      <NavigationBarScrim />
    </View>
  );
}

/** Records the start of a touch without handling it. */
function noteTouch({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) {
  touch = { at: Date.now(), pageX, pageY };
  return false;
}

/** Cancels the press of a row when the touch moves, as a scrolling list does. */
const isDrag = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) =>
  Math.hypot(pageX - touch.pageX, pageY - touch.pageY) > TAP_DISTANCE;

const later = () => {};
const rowContext = {
  // Renders rows without menus.
  sharing: true,
  spaceBusy: false,
  spaceUncertain: false,
  openChat(chat: InboxChat) {
    if (openTapped) {
      cachedUser.set(null);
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
