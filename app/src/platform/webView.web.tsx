import { type KeyboardEvent, type RefObject, useEffect, useImperativeHandle, useRef } from 'react';
import { View } from 'react-native';

import { useFramedDocument } from './documentFrame';
import { FRAME_SANDBOX } from './framedDocument';
import type { DocumentWebViewProps, PageWebViewProps } from './webView';

const FILL = { border: 0, width: '100%', height: '100%', flex: 1, display: 'block' } as const;

/** A document that takes the focus away from a field more often than this fails. */
const MAX_THEFTS = 3;

/**
 * Browsers let an iframe take the focus at any time, and with it what the user types. So a field
 * that loses its focus to the frame gets it back. Returns a function to call after a click into the
 * document, which also moves the focus there.
 */
function useProtectedFocus(frame: RefObject<HTMLIFrameElement | null>, onFailure?: () => void) {
  const thefts = useRef(0);
  useEffect(() => {
    const restoreFocus = ({ target }: FocusEvent) =>
      // `activeElement` is only updated after the event.
      setTimeout(() => {
        const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
        // A frame that has unmounted leaves the focus to the body.
        const thief = frame.current ?? document.body;
        if (!isField || document.activeElement !== thief) return;
        target.focus();
        thefts.current += 1;
        if (thefts.current > MAX_THEFTS) onFailure?.();
      });
    document.addEventListener('focusout', restoreFocus);
    return () => document.removeEventListener('focusout', restoreFocus);
  });
  return () => {
    thefts.current = 0;
  };
}

/** Returns the frame of the document. Before it exists, browsers throw on access to `frames[0]`. */
const innerFrame = (outer?: Window | null) => (outer?.length ? outer.frames[0] : undefined);

export function DocumentWebView(props: DocumentWebViewProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const allowFocus = useProtectedFocus(frame, props.onFailure);
  const onPress = () => {
    allowFocus();
    props.onPress?.();
  };
  const { reloads, markup, handleReport } = useFramedDocument({ ...props, onPress });
  useImperativeHandle(props.ref, () => ({
    run: (script) => innerFrame(frame.current?.contentWindow)?.postMessage({ run: script }, '*'),
  }));
  useEffect(() => {
    const listen = (event: MessageEvent) => {
      const outer = frame.current?.contentWindow;
      if (outer && (event.source === outer || event.source === innerFrame(outer)))
        handleReport(() => event.data);
    };
    window.addEventListener('message', listen);
    return () => window.removeEventListener('message', listen);
  });
  return (
    <iframe
      key={reloads}
      ref={frame}
      title={props.label ?? ''}
      sandbox={FRAME_SANDBOX}
      srcDoc={markup}
      style={{ ...FILL, backgroundColor: props.backgroundColor }}
    />
  );
}

export const REACHES_INTO_PAGES = false;

/**
 * Renders a page of the server. Browsers can't inject scripts into a cross-origin frame, and only
 * deliver messages that the page posts to its parent. Since the page may capture every key, Tab
 * stops in front of it and Enter moves the focus into it.
 */
export function PageWebView(props: PageWebViewProps) {
  const { address, interactive, backgroundColor, label = '', onMessage } = props;
  const frame = useRef<HTMLIFrameElement>(null);
  useEffect(() => {
    const listen = ({ source, origin, data }: MessageEvent) => {
      if (source === frame.current?.contentWindow && typeof data === 'string')
        onMessage?.(data, origin);
    };
    window.addEventListener('message', listen);
    return () => window.removeEventListener('message', listen);
  });
  const enter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    frame.current?.focus();
  };
  return (
    <View
      role="group"
      aria-label={label}
      aria-hidden={!interactive}
      tabIndex={interactive ? 0 : undefined}
      {...{ onKeyDown: enter }}
      style={{ flex: 1 }}
    >
      <iframe
        key={address}
        ref={frame}
        title={label}
        src={address}
        sandbox="allow-scripts allow-same-origin allow-forms"
        allow="clipboard-read; clipboard-write"
        tabIndex={-1}
        style={{ ...FILL, backgroundColor, pointerEvents: interactive ? 'auto' : 'none' }}
      />
    </View>
  );
}
