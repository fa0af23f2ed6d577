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

/** A page that hasn't begun to connect by then never will. */
const SILENCE_LIMIT_MS = 15_000;

interface ScreenWebViewProps {
  ref?: Ref<WebViewHandle>;
  /** Stays the same as long as the view does: another page needs a view of its own. */
  address: string;
  connection: ScreenConnection;
  /** False for a picture of the desktop. */
  interactive: boolean;
  /** Of the phone's keyboard, where it types into the page. */
  keyboardSession?: string;
}

/** The desktop of a computer, live. */
export function ScreenWebView(props: ScreenWebViewProps) {
  const { address, connection, interactive, keyboardSession } = props;
  const { t } = useI18n();
  const { background } = useMobileTokens();
  const page = useRef<WebViewHandle>(null);
  const lastLoadStart = useRef<string>(undefined);
  const silence = useRef<ReturnType<typeof setTimeout>>(undefined);
  const run = (scripts: readonly string[]) => {
    for (const script of scripts) page.current?.run(script);
  };
  useImperativeHandle(props.ref, () => ({ run: (script) => page.current?.run(script) }));

  useEffect(() => {
    connection.loadStarted();
    if (!REACHES_INTO_PAGES || !isProxiedScreenPage(address)) return;
    silence.current = setTimeout(() => connection.hearState('failed'), SILENCE_LIMIT_MS);
    return () => clearTimeout(silence.current);
  }, [address, connection]);

  const readyProbe =
    keyboardSession === undefined ? undefined : computerKeyboardReadyProbe(keyboardSession);
  // The page may have loaded before this session began.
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
        lastLoadStart.current = started;
        connection.loadStarted();
      }}
      onMessage={(text, speaker) => {
        const state = fromScreenPage(speaker, address, lastLoadStart.current)
          ? screenPageState(text)
          : undefined;
        if (!state) return run(readyProbe ? connection.hear(text) : []);
        if (state !== 'loading') clearTimeout(silence.current);
        connection.hearState(state);
      }}
      onFailure={connection.loadFailed}
      onPageLost={() => void connection.reload()}
    />
  );
}
