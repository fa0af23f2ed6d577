/*
 * Fetches the server's rendering script and joins it with a page's code into one HTML document.
 * `pageDocument` waits for the script, then passes it on with the theme and the language. Two maps
 * at module level let callers share work: one holds the last script and its etag for a URL, the
 * other the requests that are still running.
 */
import {
  PAGE_RUNTIME_PATH,
  type PageDocumentOptions,
  pageViewerDocument,
} from '@wemblix/client/pages';
import { readResponseWithin, requestDeadline } from '@wemblix/client/server';
import { getActiveUiLocale } from '@wemblix/i18n';

import { networkFetch } from '../platform/networkFetch';
import { fetchServer } from '../session/serverHeaders';

const TIMEOUT_MS = 60_000;
const MAX_BYTES = 16_777_216;

interface CachedRuntime {
  text: string;
  etag: string | null;
}

// Keyed by URL. The script is the same for all users, so the cache outlives the session.
const cache = new Map<string, CachedRuntime>();
const pending = new Map<string, Promise<string>>();

/** Loads the server's script that renders pages. Returns the cached script if it hasn't changed. */
export function loadPageRuntime(apiBase: string, send = networkFetch): Promise<string> {
  const address = new URL(PAGE_RUNTIME_PATH, apiBase).href;
  // A caller that arrives during a load gets the same promise, and so the same result or failure.
  // Its own `send` is not used then.
  const running = pending.get(address);
  if (running) return running;
  // Removed after a failure too, so the next call sends a new request instead of getting the old
  // rejection.
  const load = requestRuntime(address, apiBase, send).finally(() => pending.delete(address));
  pending.set(address, load);
  return load;
}

async function requestRuntime(address: string, apiBase: string, send: typeof networkFetch) {
  const known = cache.get(address);
  const headers = known?.etag ? { 'if-none-match': known.etag } : undefined;
  const { signal, dispose } = requestDeadline(TIMEOUT_MS, 'Request timed out');
  try {
    const response = await fetchServer(address, { headers, signal }, apiBase, send);
    // Must come before the `ok` check, which a 304 would fail.
    if (response.status === 304 && known) return known.text;
    if (!response.ok) throw new Error(`Page runtime returned ${response.status}`);
    const bytes = await readResponseWithin(response, { maxBytes: MAX_BYTES, signal });
    const text = new TextDecoder().decode(bytes);
    cache.set(address, { text, etag: response.headers.get('etag') });
    return text;
  } finally {
    dispose();
  }
}

type PageExtras = Partial<Omit<PageDocumentOptions, 'runtime'>>;

/** Resolves to an HTML document that renders the page. */
export async function pageDocument(
  apiBase: string,
  code: string,
  theme: string,
  errorTitle: string,
  extras?: PageExtras,
): Promise<string> {
  const runtime = await loadPageRuntime(apiBase);
  const lang = getActiveUiLocale();
  // `extras` comes last, so it can override `touch` and `lang`.
  return pageViewerDocument({ runtime, code, theme, errorTitle, touch: true, lang, ...extras });
}
