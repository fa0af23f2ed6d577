import { newClientId } from '@wemblix/client/text';
import { useEffect, useImperativeHandle, useRef, useState } from 'react';

import { type FrameReport, framedDocument } from './documentFrame';
import type { DocumentWebViewProps, PageWebViewProps } from './webView';

const FILL = { border: 0, width: '100%', height: '100%', flex: 1, display: 'block' } as const;

/** How often a document that leaves its place is put back before it is given up. */
const MOST_RETURNS = 3;

/** Shows an HTML text that nobody vouches for. */
export function DocumentWebView(props: DocumentWebViewProps) {
  const { html, scriptBefore, scriptAfter, scrollEnabled, backgroundColor } = props;
  const frame = useRef<HTMLIFrameElement>(null);
  const [key] = useState(() => newClientId());
  const [left, setLeft] = useState({ html, times: 0 });
  const returns = left.html === html ? left.times : 0;

  useImperativeHandle(props.ref, () => ({
    run: (script) => frame.current?.contentWindow?.frames[0]?.postMessage({ run: script }, '*'),
  }));
  useEffect(() => {
    const hear = ({ data }: MessageEvent<Partial<FrameReport> | null>) => {
      if (data?.frame !== key) return;
      if ('message' in data) props.onMessage?.(String(data.message));
      if ('pressed' in data) props.onPress?.();
      if ('left' in data) setLeft({ html, times: returns + 1 });
    };
    window.addEventListener('message', hear);
    return () => window.removeEventListener('message', hear);
  });

  const content = returns > MOST_RETURNS ? { html: '' } : { html, scriptBefore, scriptAfter };
  return (
    <iframe
      key={returns}
      ref={frame}
      title={props.label ?? ''}
      sandbox="allow-scripts"
      srcDoc={framedDocument(key, { ...content, scrollEnabled })}
      style={{ ...FILL, backgroundColor }}
    />
  );
}

/**
 * Shows a page of the server. A browser lets nobody look into a page of another address: no script
 * runs in it and no message comes out, and it takes the keyboard by itself.
 */
export function PageWebView(props: PageWebViewProps) {
  const { address, interactive, backgroundColor, label = '' } = props;
  return (
    <iframe
      key={address}
      title={label}
      src={address}
      sandbox="allow-scripts allow-same-origin allow-forms"
      allow="clipboard-read; clipboard-write"
      aria-hidden={!interactive}
      tabIndex={interactive ? 0 : -1}
      style={{ ...FILL, backgroundColor, pointerEvents: interactive ? 'auto' : 'none' }}
    />
  );
}
