import { newClientId } from '@wemblix/client/text';
import { useRef, useState } from 'react';

import { type FrameReport, framedDocument } from './framedDocument';
import type { DocumentWebViewProps } from './webView';

/** A document that leaves its place is put back, unless it does so this often at once. */
const MOST_RETURNS = 3;
const AT_ONCE_MS = 2000;

/** The document of a view, and the reports from its frames, which the view has to pass on. */
export function useFramedDocument(props: DocumentWebViewProps, ownScript?: string) {
  const [key] = useState(() => newClientId());
  const [returns, setReturns] = useState(0);
  const lately = useRef({ returns: 0, at: 0 });
  const putBack = (hasCrashed = false) => {
    const now = Date.now();
    const isAtOnce = hasCrashed || now - lately.current.at < AT_ONCE_MS;
    lately.current = { returns: isAtOnce ? lately.current.returns + 1 : 1, at: now };
    if (lately.current.returns > MOST_RETURNS) props.onFailure?.();
    else setReturns((times) => times + 1);
  };
  return {
    /** Counts how often the document was put back: each time it needs a new view. */
    returns,
    markup: framedDocument(key, props, ownScript),
    putBack,
    hear(report: Partial<FrameReport> | null) {
      if (report?.frame !== key) return;
      if ('message' in report) props.onMessage?.(String(report.message));
      if ('pressed' in report) props.onPress?.();
      if ('left' in report) putBack();
    },
  };
}
