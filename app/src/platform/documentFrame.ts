import { newClientId } from '@wemblix/client/text';
import { useRef, useState } from 'react';

import { type FrameReport, framedDocument } from './framedDocument';
import type { DocumentWebViewProps } from './webView';

/** A document that leaves its place is put back, unless it does so this often at once. */
const MOST_RETURNS = 3;
const AT_ONCE_MS = 2000;

/**
 * How much a document may say in a second: each report counts one, and each millisecond that it takes
 * to read. More would keep the app from everything else.
 */
const MOST_NOISE = 300;

/** The document of a view, and the reports from its frames, which the view has to pass on. */
export function useFramedDocument(props: DocumentWebViewProps, ownScript?: string) {
  const [key] = useState(() => newClientId());
  const [returns, setReturns] = useState(0);
  const lately = useRef({ returns: 0, at: 0 });
  const noise = useRef({ amount: 0, since: 0 });
  const putBack = (hasCrashed = false) => {
    const now = Date.now();
    const isAtOnce = hasCrashed || now - lately.current.at < AT_ONCE_MS;
    lately.current = { returns: isAtOnce ? lately.current.returns + 1 : 1, at: now };
    if (lately.current.returns > MOST_RETURNS) props.onFailure?.();
    else setReturns((times) => times + 1);
  };
  /** Nothing, once the document says too much. */
  const readReport = (read: () => Partial<FrameReport> | null) => {
    const now = Date.now();
    if (now - noise.current.since > 1000) noise.current = { amount: 0, since: now };
    if (noise.current.amount > MOST_NOISE) return props.onFailure?.();
    const report = read();
    noise.current.amount += 1 + Date.now() - now;
    return report;
  };
  return {
    /** Counts how often the document was put back: each time it needs a new view. */
    returns,
    markup: framedDocument(key, props, ownScript),
    putBack,
    /** Takes whatever comes out of the frames: the document can speak there too, in any words. */
    hear(read: () => Partial<FrameReport> | null) {
      const report = readReport(read);
      if (report?.frame !== key) return;
      if ('message' in report) props.onMessage?.(String(report.message));
      if ('pressed' in report) props.onPress?.();
      if ('left' in report) putBack();
    },
  };
}
