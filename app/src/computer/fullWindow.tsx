/*
 * Shows the computer's desktop in a modal, with a header above and, while the user has control, a
 * keyboard bar below. Input from the bar travels as commands to the session's screen connection,
 * which turns them into scripts that run in the web view. Without a page to show, a placeholder
 * takes the web view's place. The layout shares out the safe area insets among header, body and
 * bar, and moves the bar below the hinge when a foldable stands half open.
 */
import { fontWeight, tabletopLayout, typeScale } from '@wemblix/client/appearance';
import {
  type ComputerSession,
  type ComputerState,
  hasControl,
  type KeyboardCommand,
  offersScreenRetry,
  screenPlaceholder,
} from '@wemblix/client/computer';
import { useRef } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { KeyboardAvoidingView, useKeyboardState } from 'react-native-keyboard-controller';
import {
  initialWindowMetrics,
  SafeAreaProvider,
  useSafeAreaInsets,
} from 'react-native-safe-area-context';

import { useI18n } from '../appearance/language';
import { useLowWindow } from '../appearance/lowWindow';
import { useFoldRegions } from '../appearance/splitView';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { REACHES_INTO_PAGES, type WebViewHandle } from '../platform/webView';
import { Modal } from '../ui/modal';
import { withAlpha } from '../ui/pressFeedback';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { ComputerControlActions } from './controlActions';
import { ComputerKeyboardBar } from './keyboardBar';
import { RetryScreenButton } from './retryScreenButton';
import { ScreenWebView } from './screenWebView';

interface ComputerWindowProps {
  session: ComputerSession;
  state: ComputerState;
  title: string;
  botName: string;
}

/** Fullscreen view of the desktop, which accepts input while the user has control. */
export const ComputerWindow = (props: ComputerWindowProps) => (
  <Modal
    animationType="fade"
    supportedOrientations={['portrait', 'landscape-left', 'landscape-right']}
    statusBarTranslucent
    navigationBarTranslucent
    onRequestClose={props.session.close}
  >
    {/* Unlike the app's window, this one extends below navigation buttons at its side. */}
    <SafeAreaProvider initialMetrics={initialWindowMetrics}>
      <WindowContent {...props} />
    </SafeAreaProvider>
  </Modal>
);

function WindowContent(props: ComputerWindowProps) {
  const { session, state, title, botName } = props;
  const styles = useThemedStyles(createStyles);
  const { left, right, top, bottom } = useSafeAreaInsets();
  const { width, height } = useWindowDimensions();
  const isKeyboardUp = useKeyboardState(({ isVisible }) => isVisible);
  // The header gives way only when the window is low and the keyboard is up, to leave room for the
  // desktop. `useLowWindow` has to stay the first operand: behind the `||` it would be skipped on
  // some renders, which breaks the order of hooks.
  const hasHeader = !useLowWindow() || !isKeyboardUp;
  const page = useRef<WebViewHandle>(null);
  const controls = hasControl(state);
  // The bar works by running scripts in the page, so it needs both control and a platform whose
  // web view allows that.
  const hasKeyboard = controls && REACHES_INTO_PAGES;
  const fold = tabletopLayout(width, height, useFoldRegions());
  // Without the keyboard bar nothing would fill the lower half, so the desktop then keeps the
  // whole window even on a half-open foldable.
  const tabletop = hasKeyboard ? fold : undefined;

  // One command can yield several scripts, which run in order. The connection is asked for them
  // even when no web view is mounted; only running them is skipped then.
  const type = (command: KeyboardCommand) => {
    for (const script of session.screen.type(command)) page.current?.run(script);
  };
  // During a release the bar stays mounted but inactive, which makes it hide the keyboard.
  const bar = hasKeyboard && <ComputerKeyboardBar active={!state.isReleasing} onCommand={type} />;
  // The web view's key joins control, reload count and address, so a change to any of them mounts
  // a new one: taking control turns "false,2,…" into "true,2,…". The body takes the top inset only
  // when the header is gone, and the bottom inset only when there is no bar, since those two
  // otherwise pad for it themselves. In tabletop layout the outer keyboard avoidance is off,
  // because the inner one already makes room. With a height of 800, a `top` of 400 and a gap of
  // 20, the lower part is 400 high and its content starts 20 below its edge.
  return (
    <KeyboardAvoidingView
      behavior="padding"
      enabled={!tabletop}
      role="dialog"
      aria-label={title}
      style={[styles.window, { paddingLeft: left, paddingRight: right }]}
    >
      {hasHeader && <WindowHeader {...props} />}
      <View
        style={[
          styles.body,
          !hasHeader && { marginTop: top },
          !hasKeyboard && { marginBottom: bottom },
        ]}
      >
        {state.page ? (
          <ScreenWebView
            key={[controls, state.reloads, state.page].join()}
            ref={page}
            address={state.page}
            connection={session.screen}
            interactive={controls}
            keyboardSession={hasKeyboard ? String(state.keyboardSession) : undefined}
          />
        ) : (
          <View style={styles.placeholder}>
            <Text role="status" style={styles.placeholderText}>
              {screenPlaceholder(state, botName)}
            </Text>
            {offersScreenRetry(state) && <RetryScreenButton session={session} />}
          </View>
        )}
      </View>
      {tabletop ? (
        <KeyboardAvoidingView
          behavior="padding"
          style={{ height: height - tabletop.top, paddingTop: tabletop.gap }}
        >
          <View style={styles.belowHinge}>{bar}</View>
        </KeyboardAvoidingView>
      ) : (
        bar
      )}
    </KeyboardAvoidingView>
  );
}

/**
 * Holds the title, the control buttons and the close button. It pads for the top inset itself, so
 * an inset of 24 gives a padding of 32. The text stops growing at 1.3 times its size, which keeps
 * the header from crowding out the desktop at large font settings.
 */
function WindowHeader({ session, state, title }: ComputerWindowProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { top } = useSafeAreaInsets();
  const controls = hasControl(state);
  return (
    <View style={[styles.header, { paddingTop: top + 8 }]}>
      <View style={styles.headerContent}>
        <View style={styles.titles}>
          <Text role="heading" numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.title}>
            {title}
          </Text>
          {controls && (
            <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.control}>
              {t('You have control')}
            </Text>
          )}
        </View>
        <ComputerControlActions session={session} state={state} />
      </View>
      <Touchable
        role="button"
        accessibilityLabel={t('Close computer')}
        onPress={session.close}
        hitSlop={4}
        style={styles.close}
      >
        <NativeSymbol android="close" size={24} />
      </Touchable>
    </View>
  );
}

/**
 * The close button's radius is half its side, which makes it a circle, and its `hitSlop` of 4
 * widens the touch area from 44 to 52. `overflow: 'hidden'` on `control` clips the background to
 * the rounded corners.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    window: { flex: 1, backgroundColor: tokens.background },
    header: {
      flexDirection: 'row',
      alignItems: 'flex-start',
      gap: 8,
      paddingBottom: 8,
      paddingStart: 16,
      paddingEnd: 8,
      borderBottomWidth: StyleSheet.hairlineWidth,
      borderBottomColor: tokens.border,
    },
    /** Wraps the buttons below the title if a language needs more space. */
    headerContent: {
      flex: 1,
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      gap: 8,
    },
    titles: { flexGrow: 1, maxWidth: '100%', alignItems: 'flex-start', gap: 3 },
    title: { ...typeScale.secondary, fontWeight: fontWeight.semibold, color: tokens.foreground },
    control: {
      ...typeScale.footnote,
      maxWidth: '100%',
      paddingVertical: 2,
      paddingHorizontal: 8,
      borderRadius: 10,
      overflow: 'hidden',
      color: tokens.success,
      backgroundColor: withAlpha(tokens.success, 0.16),
    },
    close: {
      width: 44,
      height: 44,
      borderRadius: 22,
      overflow: 'hidden',
      alignItems: 'center',
      justifyContent: 'center',
    },
    body: { flex: 1 },
    placeholder: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 16, padding: 32 },
    placeholderText: {
      ...typeScale.secondary,
      textAlign: 'center',
      color: tokens.mutedForeground,
    },
    belowHinge: { flex: 1, justifyContent: 'flex-start' },
  });
