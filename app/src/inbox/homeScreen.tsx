/*
 * Shows the inbox either as a screen of its own or as a pane beside another screen, in both cases
 * only after the stored session has been read. A gate around the inbox reads the token, then
 * renders its children or passes a sign-in route to a component that navigates there. The gate is
 * keyed by session and organization values, so a change of any of them discards the subtree and
 * reads the session again. The two variants differ in how they open a chat: the screen navigates
 * to it, while the pane swaps out whatever is beside it.
 */
import type { ChatRoute } from '@wemblix/client/chats';
import type { InboxBot } from '@wemblix/client/inbox';
import {
  type Href,
  router,
  useGlobalSearchParams,
  useIsFocused,
  useNavigation,
  useNavigationContainerRef,
  usePathname,
} from 'expo-router';
import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react';
import { ActivityIndicator, View } from 'react-native';

import { useSplitView } from '../appearance/splitView';
import { useTheme, useThemedStyles } from '../appearance/theme';
import { AvatarScreenFocus } from '../avatars/avatarVisibility';
import { hasSignedInBefore, rememberSignedIn } from '../session/fileNamespace';
import {
  currentReadySessionGeneration,
  currentSessionGeneration,
  loadSessionToken,
  subscribeSessionGeneration,
} from '../session/sessionToken';
import { closeSettingsSheet } from '../settings/settingsSheet';
import { explicitSignInRoute, replaceWithSignIn } from '../signIn/signInRoutes';
import { organizationSwitchEpoch, subscribeOrganizationSwitch } from '../spaces/organizations';
import { mayLeaveScreens } from '../ui/unsavedWork';
import { CompactRowsContext, SelectedChatContext } from './chatRows';
import { HomeInbox, type HomeInboxProps } from './homeInbox';
import { loadHomePreferences } from './homePreferences';
import { createHomeStyles } from './homeStyles';
import { PickChatPane } from './titleMenu';

/** Panes narrower than this use compact rows. */
const COMPACT_WIDTH = 360;

/** The initial route: the inbox, or a placeholder if the inbox is shown next to it. */
export const HomeRoute = () => (useSplitView().split ? <PickChatPane /> : <HomeSession />);

/** The inbox as a screen. With `onShareSelect`, it is used to select a bot. */
export function HomeSession({ onShareSelect }: { onShareSelect?: (bot: InboxBot) => void }) {
  // Focus is needed in two forms: `isFocused` is the value of the last render, while
  // `navigation.isFocused()` is asked at the moment of the call. Work that finishes after an await
  // has to use the second one, because the user may have left the screen meanwhile.
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  return (
    <AvatarScreenFocus navigation={navigation}>
      <SignedIn whenSignedOut={(route) => <GoToSignIn route={route} isInFront={isFocused} />}>
        <HomeInbox
          isInFront={isFocused}
          isStillInFront={() => navigation.isFocused()}
          openRoute={openOnce}
          mayOpenChat={async () => true}
          onShareSelect={onShareSelect}
        />
      </SignedIn>
    </AvatarScreenFocus>
  );
}

/** `navigate` ignores a second tap on the same chat. */
const openOnce = (route: ChatRoute) => router.navigate(route);

/** The inbox next to another screen. */
export function InboxPane({ onSelectSpace }: Pick<HomeInboxProps, 'onSelectSpace'>) {
  // The pane stays visible whatever is beside it, so the inbox is told that it is in front. Only
  // the redirect to sign-in depends on the path: it waits until `/` is shown.
  const { inboxWidth } = useSplitView();
  const screens = useNavigationContainerRef();
  const path = usePathname();
  const { botId, groupId } = useGlobalSearchParams<{ botId?: string; groupId?: string }>();
  // Only the two chat paths have an entry. On `/thread` with `botId` `b1` the result is `b1`; on
  // `/search` it is undefined, so no chat counts as selected even if a parameter is still set.
  const chatId = { '/thread': botId, '/group-thread': groupId }[path];

  // Asks for the route when called, not when rendered, so a callback from an earlier render still
  // gets the present answer. `Object(undefined)` is an empty object, so a missing route counts as
  // "not a chat" instead of throwing.
  const isBesideChat = () =>
    ['thread', 'group-thread'].includes(Object(screens.getCurrentRoute()).name);
  /** Replaces the open chat or any other screen next to the inbox. */
  const openBeside = (route: ChatRoute) => {
    closeSettingsSheet();
    // Going from chat to chat swaps the route in place, so the back button doesn't walk through
    // the chats opened before. From any other screen, the stack is first dismissed down to `/`,
    // and the chat then goes on top of it.
    if (isBesideChat()) return router.replace(route);
    if (router.canDismiss()) router.dismissTo('/');
    router.navigate(route);
  };
  return (
    <SelectedChatContext value={chatId}>
      <CompactRowsContext value={inboxWidth < COMPACT_WIDTH}>
        <SignedIn whenSignedOut={(route) => <GoToSignIn route={route} isInFront={path === '/'} />}>
          <HomeInbox
            isInFront
            isStillInFront={() => true}
            openRoute={openBeside}
            mayOpenChat={async () => isBesideChat() || mayLeaveScreens()}
            paneWidth={inboxWidth}
            onSelectSpace={onSelectSpace}
          />
        </SignedIn>
      </CompactRowsContext>
    </SelectedChatContext>
  );
}

interface GoToSignInProps {
  route: Href;
  /** If another screen is focused, that navigates after signing out. */
  isInFront: boolean;
}

function GoToSignIn({ route, isInFront }: GoToSignInProps) {
  // Navigation is a side effect, so it can't happen while rendering. If another screen is in
  // front, nothing happens yet; the effect runs again once `isInFront` turns true.
  useEffect(() => {
    if (isInFront) replaceWithSignIn(route);
  }, [isInFront, route]);
  return null;
}

interface SignedInProps {
  whenSignedOut: (signInRoute: Href) => ReactNode;
  children: ReactNode;
}

/** Remounts its children for every session and organization, so that no state is left. */
function SignedIn(props: SignedInProps) {
  // A change of one value is enough for another key, for example from `3:3:1` to `3:3:2`. React
  // then unmounts the old subtree with its state and effects, and `readSession` runs anew. The
  // separator keeps combinations such as 1, 11 and 11, 1 apart.
  const session = useSyncExternalStore(subscribeSessionGeneration, currentSessionGeneration);
  const ready = useSyncExternalStore(subscribeSessionGeneration, currentReadySessionGeneration);
  const organization = useSyncExternalStore(subscribeOrganizationSwitch, organizationSwitchEpoch);
  return <WhenSignedIn key={[session, ready, organization].join(':')} {...props} />;
}

interface StoredSession {
  isSignedIn: boolean;
  wasSignedInBefore: boolean;
}

async function readSession(): Promise<StoredSession> {
  // The reads run in parallel. The result of `loadHomePreferences` is dropped, but waiting for it
  // means that the inbox is not rendered before the preferences are loaded.
  const [token, wasSignedInBefore] = await Promise.all([
    loadSessionToken(),
    hasSignedInBefore(),
    loadHomePreferences(),
  ]);
  const isSignedIn = token !== '';
  if (isSignedIn) void rememberSignedIn();
  return { isSignedIn, wasSignedInBefore };
}

function WhenSignedIn({ whenSignedOut, children }: SignedInProps) {
  const { native } = useTheme();
  const styles = useThemedStyles(createHomeStyles);
  const [session, setSession] = useState<StoredSession>();
  // Runs once per mount. Later sign-ins and sign-outs don't come through here but through the new
  // key from `SignedIn`.
  useEffect(() => void readSession().then(setSession), []);
  // Undefined means "still reading", which must stay distinct from "signed out": otherwise every
  // start would briefly render the sign-in redirect.
  if (!session)
    return (
      <View style={[styles.page, styles.centred]}>
        <ActivityIndicator color={native.secondaryLabel} />
      </View>
    );
  if (session.isSignedIn) return children;
  return whenSignedOut(session.wasSignedInBefore ? explicitSignInRoute : '/sign-in');
}
