import { newClientId } from '@wemblix/client/text';
import { useRef, useState } from 'react';

import { type FrameReport, framedDocument } from './framedDocument';
import type { DocumentWebViewProps } from './webView';

/** A document that navigates away or crashes is reloaded, up to this many times in succession. */
const MAX_QUICK_RELOADS = 3;
const QUICK_RELOAD_MS = 2000;

/**
 * Limits the messages of a document: each message per second counts 1, plus the milliseconds that
 * it takes to parse. More would block the JavaScript thread.
 */
const MAX_MESSAGE_LOAD = 300;

/** Returns the markup for a frame with an untrusted document, and a handler for its reports. */
export function useFramedDocument(props: DocumentWebViewProps, ownScript?: string) {
  const [key] = useState(() => newClientId());
  const [reloads, setReloads] = useState(0);
  const recent = useRef({ reloads: 0, at: 0 });
  const load = useRef({ amount: 0, since: 0 });
  /** Counts a reload as quick if the previous one was less than `quickMs` ago. */
  const reload = (quickMs = QUICK_RELOAD_MS) => {
    const now = Date.now();
    const isQuick = now - recent.current.at < quickMs;
    recent.current = { reloads: isQuick ? recent.current.reloads + 1 : 1, at: now };
    if (recent.current.reloads > MAX_QUICK_RELOADS) props.onFailure?.();
    else setReloads((times) => times + 1);
  };
  /** Returns nothing once the document exceeds the limit. */
  const readReport = (read: () => Partial<FrameReport> | null) => {
    const now = Date.now();
    if (now - load.current.since > 1000) load.current = { amount: 0, since: now };
    if (load.current.amount > MAX_MESSAGE_LOAD) return props.onFailure?.();
    const report = read();
    load.current.amount += 1 + Date.now() - now;
    return report;
  };
  return {
    /** Number of reloads. Each one needs a new view: use it as `key`. */
    reloads,
    markup: framedDocument(key, props, ownScript),
    reload,
    /** Handles a message from the frames, which may also come from the document and be forged. */
    handleReport(read: () => Partial<FrameReport> | null) {
      const report = readReport(read);
      if (report?.frame !== key) return;
      if ('message' in report) props.onMessage?.(String(report.message));
      if ('pressed' in report) props.onPress?.();
      if ('left' in report) reload();
    },
  };
}
