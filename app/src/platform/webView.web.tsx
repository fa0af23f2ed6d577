import { type KeyboardEvent, type RefObject, useEffect, useImperativeHandle, useRef } from 'react';
import { View } from 'react-native';

import { useFramedDocument } from './documentFrame';
import { FRAME_SANDBOX } from './framedDocument';
import type { DocumentWebViewProps, PageWebViewProps } from './webView';

const FILL = { border: 0, width: '100%', height: '100%', flex: 1, display: 'block' } as const;

/** A document that takes the focus from the app more often is not shown any longer. */
const MOST_THEFTS = 3;

/**
 * A browser lets each frame take the focus at any time, and with it what somebody types elsewhere in
 * the app. So a field gets it back at once. Answers what to call after a press into the document, which
 * takes the focus too.
 */
function useKeptFocus(frame: RefObject<HTMLIFrameElement | null>, onFailure?: () => void) {
  const thefts = useRef(0);
  useEffect(() => {
    const guard = ({ target }: FocusEvent) =>
      // Only then does the document know who has it.
      setTimeout(() => {
        const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
        // A frame that has been taken away since has left the focus to the page.
        const taker = frame.current ?? document.body;
        if (!isField || document.activeElement !== taker) return;
        target.focus();
        thefts.current += 1;
        if (thefts.current > MOST_THEFTS) onFailure?.();
      });
    document.addEventListener('focusout', guard);
    return () => document.removeEventListener('focusout', guard);
  });
  return () => {
    thefts.current = 0;
  };
}

/** Shows an HTML text that nobody vouches for. */
export function DocumentWebView(props: DocumentWebViewProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const allowFocus = useKeptFocus(frame, props.onFailure);
  const onPress = () => {
    allowFocus();
    props.onPress?.();
  };
  const { returns, markup, hear } = useFramedDocument({ ...props, onPress });
  useImperativeHandle(props.ref, () => ({
    run: (script) => frame.current?.contentWindow?.frames[0]?.postMessage({ run: script }, '*'),
  }));
  useEffect(() => {
    const listen = (event: MessageEvent) => {
      const outer = frame.current?.contentWindow;
      if (outer && (event.source === outer || event.source === outer.frames[0]))
        hear(() => event.data);
    };
    window.addEventListener('message', listen);
    return () => window.removeEventListener('message', listen);
  });
  return (
    <iframe
      key={returns}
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
 * Shows a page of the server. A browser lets nobody look into a page of another address: no script
 * runs in it, it takes the keyboard by itself, and is heard only if it speaks to the page around it.
 * Since it may keep every key, Tab stops in front of it, and Enter leads in.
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
