/*
 * Builds the frame of the app: it waits for the start steps, then renders the navigation stack
 * with the elements that lie above all screens. App-wide effects are attached outside the stack,
 * and many of them wait for the same ready flag. Options are looked up by route name, and a shared
 * wrapper gives each screen its providers and its own error boundary. An error inside a screen
 * therefore stays there, while one elsewhere, such as in a header, reaches the outer boundary,
 * which starts again at the home screen.
 */
import { type Conversation, threadRouteId } from '@wemblix/client/chats';
import {
  DarkTheme,
  type NativeStackNavigationOptions,
  Stack,
  ThemeProvider,
  useNavigationContainerRef,
  usePathname,
} from 'expo-router';
import type { NavigationProp, ParamListBase } from 'expo-router/react-navigation';
import { type ReactElement, useEffect, useSyncExternalStore } from 'react';
import { StyleSheet } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { KeyboardProvider } from 'react-native-keyboard-controller';

import { headerFonts } from '../appearance/headerFonts';
import { InboxBesideContext } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { useSplitView } from '../appearance/splitView';
import { NavigationBarScrim, SystemBars } from '../appearance/systemBars';
import { useTheme } from '../appearance/theme';
import { AvatarScreenFocus } from '../avatars/avatarVisibility';
import { CallCard } from '../calls/callCard';
import { startIncomingCalls } from '../calls/incomingCalls';
import { IncomingCall } from '../calls/ringScreen';
import { ComputerUpdateProgress } from '../computer/updateProgress';
import { endFirstInbox } from '../inbox/firstInbox';
import { InboxPane } from '../inbox/homeScreen';
import { closeMessageMenu, MessageMenuHost } from '../messages/messageMenuHost';
import { configureForegroundNotifications } from '../notifications/liveNotifications';
import { useNotificationResponses } from '../notifications/openNotification';
import { startUnsentSends } from '../outbox/outboxRunner';
import { afterPaint } from '../platform/afterPaint';
import { useReturnedFocus } from '../platform/returnedFocus';
import { forgetOldCopies } from '../platform/temporaryCopy';
import { watchForegroundUpdates } from '../server/clientUpdates';
import { subscribeSessionRejected } from '../server/sessionRejection';
import { currentReadySessionGeneration, subscribeSessionGeneration } from '../session/sessionToken';
import { getCachedRemoteImagesEnabled, subscribeRemoteImages } from '../settings/chatPreferences';
import { replaceWithSignIn } from '../signIn/signInRoutes';
import { chatRouteHeader } from '../thread/threadHeader';
import { dismissMessageActionSheet, getMessageActionSheet } from '../ui/actionSheet';
import { MessageActionSheetHost } from '../ui/actionSheetHost';
import { NotFoundScreen } from '../ui/notFoundScreen';
import { ScreenContent } from '../ui/screenContent';
import { SheetHandle } from '../ui/sheetHandle';
import { AboveReadAloudBar } from '../voice/readAloudBar';
import { useCameraReturn } from './cameraReturn';
import { ChatContentProviders } from './chatContent';
import { AppErrorBoundary } from './errorBoundary';
import { useLeaveGoneSpace } from './goneSpace';
import { lacksRequiredParameter } from './linkParameters';
import { PermissionPrompt } from './permissionPrompt';
import { routeOptions } from './routeOptions';
import { useScreenAnalytics } from './screenAnalytics';
import { hasOwnSheetHandle } from './sheetHeaderOptions';
import { useSignInFirst } from './signInFirst';
import { belongsToSpace, SpaceOfScreen, useNameOfSpace } from './spaceOfScreen';
import { SplitFrame } from './splitFrame';
import { useStartSteps } from './startSteps';

/** Every initial screen gets the home screen beneath it. */
export const unstable_settings = { anchor: 'index' };

/**
 * Holds the navigation reference outside the boundary, so that it is still available when
 * everything inside has failed.
 */
export function Layout() {
  const navigation = useNavigationContainerRef();
  /** The layout may have failed because of the open screen. */
  const beginAtHome = () => {
    const home = { routes: [{ name: 'index' }] };
    // Keeps only the name of the first root route and gives it a new nested state. If it held
    // `index` and `thread`, it holds just `index` afterwards, and the screen that failed isn't
    // rendered again on the retry.
    const routes = navigation.getRootState().routes.slice(0, 1);
    navigation.resetRoot({ routes: routes.map(({ name }) => ({ name, state: home })) });
  };
  return (
    <AppErrorBoundary onTryAgain={beginAtHome}>
      <LayoutContent />
    </AppErrorBoundary>
  );
}

function LayoutContent() {
  const { native } = useTheme();
  // Until this is true, no screen is mounted, so screens can rely on the loaded preferences. The
  // services hook is still called, since hooks must run in the same order on every render, and
  // takes the flag as an argument instead.
  const isReady = useStartSteps();
  useAppServices(isReady);
  return (
    // Visible beside a screen that slides in.
    <GestureHandlerRootView style={[styles.fill, { backgroundColor: native.page }]}>
      <KeyboardProvider>{isReady && <App />}</KeyboardProvider>
    </GestureHandlerRootView>
  );
}

/** Effects that run on every screen, most of them only once the app is ready. */
function useAppServices(isReady: boolean) {
  const path = usePathname();
  useEffect(() => {
    // The inbox calls `endFirstInbox` itself after rendering.
    if (path !== '/') endFirstInbox();
  }, [path]);
  useReturnedFocus(path);
  useEffect(configureForegroundNotifications, []);
  useEffect(() => watchForegroundUpdates(), []);
  useScreenAnalytics(isReady);
  useNotificationResponses(isReady);
  useCameraReturn(isReady);
  useSignInFirst(isReady);
  useLeaveGoneSpace();
  useEffect(() => {
    // Waits for the stack, which isn't rendered earlier and which the sign-in form replaces. The
    // returned function is the cleanup that ends the subscription.
    if (isReady) return subscribeSessionRejected(() => replaceWithSignIn());
  }, [isReady]);
  useEffect(() => {
    if (isReady) return startUnsentSends();
  }, [isReady]);
  useEffect(() => {
    if (isReady) return afterPaint(forgetOldCopies);
  }, [isReady]);
  // The value isn't used in the effect itself. It is a dependency, so that a change of session
  // first runs the cleanup for the old calls and then starts again for the new session.
  const session = useSyncExternalStore(subscribeSessionGeneration, currentReadySessionGeneration);
  // biome-ignore lint/correctness/useExhaustiveDependencies: calls belong to a session
  useEffect(() => {
    if (isReady) return startIncomingCalls();
  }, [isReady, session]);
  const navigation = useNavigationContainerRef();
  // The state event also fires for changes that no menu started, such as a link or an expired
  // session, so an open menu can't remain above a different screen.
  useEffect(() => navigation.addListener('state', closeMenus), [navigation]);
}

/** Menus are rendered above all screens, so they don't close with their screen. */
function closeMenus() {
  closeMessageMenu();
  // Dismissing needs the sheet that is open, so it is read first; without one there is nothing to
  // do.
  const sheet = getMessageActionSheet();
  if (sheet) dismissMessageActionSheet(sheet);
}

function App() {
  // Read here, above the providers, so that a change of the setting reaches the content of all
  // open chats at once.
  const loadRemoteImages = useSyncExternalStore(
    subscribeRemoteImages,
    getCachedRemoteImagesEnabled,
  );
  return (
    <ChatContentProviders loadRemoteImages={loadRemoteImages}>
      <ThemeProvider value={useNavigationTheme()}>
        <SystemBars />
        <SplitFrame Inbox={InboxPane}>
          <AboveReadAloudBar>
            <Screens />
          </AboveReadAloudBar>
        </SplitFrame>
        {/* Later elements are rendered above earlier ones. */}
        <ComputerUpdateProgress />
        <MessageMenuHost />
        <MessageActionSheetHost />
        <PermissionPrompt />
        <CallCard />
        <IncomingCall />
      </ThemeProvider>
    </ChatContentProviders>
  );
}

/**
 * `DarkTheme` is only the base in both appearances. The dark flag, the fonts and the colours are
 * replaced, so a light appearance keeps none of its colours.
 */
function useNavigationTheme() {
  const { appearance, tokens } = useTheme();
  return {
    ...DarkTheme,
    dark: appearance === 'dark',
    fonts: headerFonts,
    colors: {
      ...DarkTheme.colors,
      background: tokens.background,
      card: tokens.background,
      text: tokens.foreground,
      border: tokens.border,
      primary: tokens.primary,
      notification: tokens.foreground,
    },
  };
}

function Screens() {
  const { t } = useI18n();
  const theme = useTheme();
  const splitView = useSplitView();
  // Computed on each render, because titles and colours depend on the language, the theme, the
  // split view and the name of the space. Below, the options of the route override the common
  // ones, and a chat header overrides both. For other routes the last spread is `false`, which
  // adds nothing.
  const options = routeOptions(t, theme, { ...splitView, spaceName: useNameOfSpace() });
  return (
    <Stack
      screenLayout={screenLayout}
      screenOptions={({ route }) => ({
        headerStyle: { backgroundColor: theme.tokens.background },
        headerTintColor: theme.tokens.foreground,
        headerShadowVisible: false,
        headerBackButtonDisplayMode: 'minimal',
        contentStyle: { backgroundColor: theme.native.page },
        ...options[route.name],
        ...(isChatRoute(route.name) && chatRouteHeader(route, splitView)),
      })}
    >
      {/* A chat that is open already is reused. */}
      <Stack.Screen name="thread" dangerouslySingular={threadRouteId} />
      <Stack.Screen name="group-thread" dangerouslySingular={threadRouteId} />
    </Stack>
  );
}

/**
 * Peer chats don't count: they get neither the chat header nor the reuse of an open screen.
 */
const isChatRoute = (name: string) => name === 'thread' || name === 'group-thread';

interface ScreenProps {
  route: { name: string; params?: Conversation };
  navigation: NavigationProp<ParamListBase>;
  options: NativeStackNavigationOptions;
  children: ReactElement;
}

/**
 * Screens that render without `ScreenContent`; the whole header of a peer chat depends on its
 * content.
 */
const WITHOUT_SCREEN_CONTENT = new Set(['index', '(settings)', 'peer-chat']);

/** Other presentations have a background of their own: sheets, pictures and the pages of bots. */
const PLAIN_PRESENTATIONS = new Set(['card', 'modal']);

/** Wraps every screen with its providers and an error boundary, which keeps the header usable. */
const screenLayout = ({ route, navigation, options, children }: ScreenProps) => {
  // The navigator treats a screen without a presentation as a card, so the same default applies
  // here.
  const { presentation = 'card' } = options;
  // Anything but a card lies above the whole window, including the inbox. Its content is therefore
  // told that there is no inbox beside it, even in the split view.
  const isOnTop = presentation !== 'card';
  // Decides on the scrim behind the navigation bar. A card such as the board gets one, a modal
  // too; a `formSheet` doesn't, and neither does a chat, although it is a card.
  const isPage = !isChatRoute(route.name) && PLAIN_PRESENTATIONS.has(presentation);
  const isPlain = isOnTop || WITHOUT_SCREEN_CONTENT.has(route.name);
  const body = isPlain ? children : <ScreenContent>{children}</ScreenContent>;
  // Only the content is exchanged, so the header and its back button remain. The real screen isn't
  // mounted and never sees the missing parameter.
  const found = lacksRequiredParameter(route.name, route.params) ? <NotFoundScreen /> : body;
  // Lies inside the error boundary below, so an error in this provider is also limited to the one
  // screen.
  const content = belongsToSpace(route.name) ? <SpaceOfScreen>{found}</SpaceOfScreen> : found;
  // The parameters tell the boundary which chat failed, so that only the saved copy of that chat
  // is deleted.
  const screen = <AppErrorBoundary params={route.params}>{content}</AppErrorBoundary>;
  return (
    <AvatarScreenFocus navigation={navigation}>
      {hasOwnSheetHandle && presentation === 'formSheet' && <SheetHandle />}
      {isOnTop ? <InboxBesideContext value={false}>{screen}</InboxBesideContext> : screen}
      {isPage && <NavigationBarScrim />}
    </AvatarScreenFocus>
  );
};

/**
 * The root view has to fill the window, because everything else is laid out inside it.
 */
const styles = StyleSheet.create({ fill: { flex: 1 } });
