/*
 * Embeds the desktop page and translates what happens in it into calls on the ScreenConnection.
 * Load starts, page states, failures and a lost page are reported there. Other messages go to
 * connection.hear while a keyboard session exists, and the scripts it returns are run in the page.
 */
import {
  computerKeyboardReadyProbe,
  fromScreenPage,
  isProxiedScreenPage,
  NATIVE_COMPUTER_KEYBOARD_BOOT,
  type ScreenConnection,
  screenPageState,
} from '@wemblix/client/computer';
import { type Ref, useEffect, useImperativeHandle, useRef } from 'react';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { PageWebView, REACHES_INTO_PAGES, type WebViewHandle } from '../platform/webView';

/** After this time without a message, the page is considered to have failed. */
const CONNECT_TIMEOUT_MS = 15_000;

interface ScreenWebViewProps {
  ref?: Ref<WebViewHandle>;
  /** Must not change; use the address as `key`. */
  address: string;
  connection: ScreenConnection;
  /** False for a preview. */
  interactive: boolean;
  /** Id of the keyboard session, if the keyboard sends input to the page. */
  keyboardSession?: string;
}

export function ScreenWebView(props: ScreenWebViewProps) {
  const { address, connection, interactive, keyboardSession } = props;
  const { t } = useI18n();
  const { background } = useMobileTokens();
  const page = useRef<WebViewHandle>(null);
  const lastLoadStart = useRef<string>(undefined);
  const timeout = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Scripts are dropped, not queued, while no page is mounted.
  const run = (scripts: readonly string[]) => {
    for (const script of scripts) page.current?.run(script);
  };
  // The parent gets only run. It looks up the page at the time of the call, so it doesn't hold on
  // to an old handle.
  useImperativeHandle(props.ref, () => ({ run: (script) => page.current?.run(script) }));

  useEffect(() => {
    connection.loadStarted();
    // Other pages get no timer, so silence from them is not reported as a failure.
    if (!REACHES_INTO_PAGES || !isProxiedScreenPage(address)) return;
    timeout.current = setTimeout(() => connection.hearState('failed'), CONNECT_TIMEOUT_MS);
    return () => clearTimeout(timeout.current);
  }, [address, connection]);

  // Without a session this stays undefined, which also leaves out the boot script and ignores
  // messages that are not page states.
  const readyProbe =
    keyboardSession === undefined ? undefined : computerKeyboardReadyProbe(keyboardSession);
  // The page may have loaded before the keyboard session started.
  useEffect(() => {
    if (readyProbe) page.current?.run(readyProbe);
  }, [readyProbe]);

  return (
    <PageWebView
      ref={page}
      address={address}
      interactive={interactive}
      label={t('Computer')}
      backgroundColor={background}
      scriptBefore={readyProbe && NATIVE_COMPUTER_KEYBOARD_BOOT}
      scriptAfter={readyProbe}
      onLoadStart={(started) => {
        // Kept for onMessage, which uses it to decide whether a message comes from the screen
        // page.
        lastLoadStart.current = started;
        connection.loadStarted();
      }}
      onMessage={(text, speaker) => {
        const state = fromScreenPage(speaker, address, lastLoadStart.current)
          ? screenPageState(text)
          : undefined;
        // Not a page state, so it may belong to the keyboard.
        if (!state) return run(readyProbe ? connection.hear(text) : []);
        // 'loading' leaves the timer running: a page that reports nothing else still fails 15
        // seconds after the effect started it.
        if (state !== 'loading') clearTimeout(timeout.current);
        connection.hearState(state);
      }}
      onFailure={connection.loadFailed}
      onPageLost={() => connection.hearState('disconnected')}
    />
  );
}
