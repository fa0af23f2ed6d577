import {
  closesSplitPane,
  DIVIDER_GRAB_WIDTH,
  inboxPaneWidth,
  keepsInboxPane,
  showsInboxPane,
} from '@wemblix/client/appearance';
import { router, useGlobalSearchParams, usePathname } from 'expo-router';
import { Activity, type ComponentType, type ReactNode, useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import { useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';

import { InboxBesideContext } from '../appearance/insets';
import { chooseInboxWidth, setInboxHidden, useSplitView } from '../appearance/splitView';
import { NavigationBarScrim } from '../appearance/systemBars';
import { useMobileTokens } from '../appearance/theme';
import { shownSpaceId } from '../session/spaceSelection';
import { Animated } from '../ui/libraries';
import { mayLeaveScreens } from '../ui/unsavedWork';

export interface InboxPaneProps {
  /** Called when the user selects a space in the pane. Resolves to false if they cancel. */
  onSelectSpace: (spaceId: string) => Promise<boolean>;
}

interface SplitFrameProps {
  Inbox: ComponentType<InboxPaneProps>;
  children: ReactNode;
}

/** Shows the inbox beside the screens in a wide window, with a draggable divider. */
export function SplitFrame({ Inbox, children }: SplitFrameProps) {
  const tokens = useMobileTokens();
  const path = usePathname();
  const view = useSplitView();
  const { inboxWidth, foldGap, foldActive, windowWidth } = view;
  const isShown = showsInboxPane(path, view);
  const leaveOtherSpace = useLeaveOtherSpace(path);

  const width = useSharedValue(inboxWidth);
  useEffect(() => width.set(inboxWidth), [width, inboxWidth]);
  const paneStyle = useAnimatedStyle(() => ({ width: width.get() }));
  const dividerStyle = useAnimatedStyle(() => ({ left: width.get() - DIVIDER_GRAB_WIDTH / 2 }));

  const startWidth = useSharedValue(inboxWidth);
  const narrowest = inboxPaneWidth(windowWidth, 0);
  const widest = inboxPaneWidth(windowWidth, windowWidth);
  const drag = Gesture.Pan()
    .activeOffsetX([-4, 4])
    .onStart(() => startWidth.set(width.get()))
    .onUpdate(({ translationX }) => {
      const wanted = Math.round(startWidth.get() + translationX);
      width.set(Math.min(widest, Math.max(narrowest, wanted)));
    })
    .onEnd((_, isFinished) => {
      if (isFinished) scheduleOnRN(chooseInboxWidth, width.get());
      else width.set(startWidth.get());
    });

  return (
    <View style={styles.row}>
      {keepsInboxPane(path, view.split) && (
        // Keeps the state of the inbox while another screen covers it.
        <Activity mode={isShown ? 'visible' : 'hidden'}>
          <Animated.View style={[styles.pane, { borderColor: tokens.border }, paneStyle]}>
            <Inbox onSelectSpace={leaveOtherSpace} />
            <NavigationBarScrim />
          </Animated.View>
        </Activity>
      )}
      <View style={[styles.content, isShown && [styles.beside, { marginLeft: foldGap }]]}>
        <InboxBesideContext value={isShown}>{children}</InboxBesideContext>
      </View>
      {isShown && !foldActive && (
        <GestureDetector gesture={drag}>
          <Animated.View
            aria-hidden
            importantForAccessibility="no-hide-descendants"
            style={[styles.divider, dividerStyle]}
          >
            <View style={[styles.handle, { backgroundColor: tokens.mutedForeground }]} />
          </Animated.View>
        </GestureDetector>
      )}
    </View>
  );
}

/**
 * Returns a callback that closes the open screen if it belongs to another space than the chosen
 * one.
 */
function useLeaveOtherSpace(path: string): InboxPaneProps['onSelectSpace'] {
  const { spaceId: named } = useGlobalSearchParams<{ spaceId?: string }>();
  useEffect(() => {
    if (path === '/') setInboxHidden(false);
  }, [path]);
  return async (spaceId) => {
    if (!closesSplitPane(path, named ?? shownSpaceId(), spaceId)) return true;
    if (!(await mayLeaveScreens())) return false;
    router.dismissTo('/');
    return true;
  };
}

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row' },
  pane: { borderRightWidth: StyleSheet.hairlineWidth, overflow: 'hidden' },
  content: { flex: 1 },
  // After a rotation, the inbox stays beside the screen for one frame. In the remaining width,
  // messages would get so tall that their list loses the scroll position.
  beside: { minWidth: 360 },
  divider: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    width: DIVIDER_GRAB_WIDTH,
    alignItems: 'center',
    justifyContent: 'center',
    cursor: 'pointer',
  },
  handle: { width: 5, height: 40, borderRadius: 3, opacity: 0.6 },
});
