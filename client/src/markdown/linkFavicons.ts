import { createListeners } from '../state/listeners';

// The icons of the sites that links lead to. The server fetches them: a site must not learn who
// reads its name. Each is asked for once, and only while a link to its site is on screen.

export interface FaviconAnswer {
  icon: string | null;
  /** The server doesn't know yet. */
  retry?: boolean;
}

const ATTEMPTS = 3;
const RETRY_DELAY_MS = 10_000;
const COOL_DOWN_MS = 300_000;

/** By key; null where a site has none. */
const icons = new Map<string, string | null>();
/** How many links of a key are on screen. */
const users = new Map<string, number>();
const inFlight = new Set<string>();
const lastFailure = new Map<string, number>();
const retryTimers = new Map<string, ReturnType<typeof setTimeout>>();
const changes = createListeners();

/** Icons of different servers never mix. */
export const linkFaviconKey = (endpoint: string | undefined, origin: string | null): string =>
  JSON.stringify([endpoint ?? '', origin]);

export const linkFavicon = (key: string): string | null => icons.get(key) ?? null;

export const subscribeLinkFavicons = changes.subscribe;

export function setLinkFavicon(key: string, icon: string | null): void {
  icons.set(key, icon);
  changes.tell();
}

/** Says that a link shows the icon, until the returned function is called. */
export function holdLinkFavicon(key: string): () => void {
  users.set(key, (users.get(key) ?? 0) + 1);
  return () => {
    const left = users.get(key)! - 1;
    if (left) return void users.set(key, left);
    users.delete(key);
    if (!retryTimers.has(key)) return;
    clearTimeout(retryTimers.get(key));
    retryTimers.delete(key);
    inFlight.delete(key);
  };
}

/** Loads an icon, unless it is known, on its way, or was asked for in vain a short while ago. */
export function loadLinkFavicon(key: string, load: () => Promise<FaviconAnswer>): void {
  const rests = Date.now() - (lastFailure.get(key) ?? Number.NEGATIVE_INFINITY) < COOL_DOWN_MS;
  if (icons.has(key) || inFlight.has(key) || rests) return;
  inFlight.add(key);
  void attempt(key, load, 1);
}

async function attempt(key: string, load: () => Promise<FaviconAnswer>, number: number) {
  let answer: FaviconAnswer | undefined;
  try {
    answer = await load();
  } catch {
    // The globe stays, as for a site without an icon.
  }
  if (answer?.retry && users.has(key) && number < ATTEMPTS) {
    const again = () => {
      retryTimers.delete(key);
      void attempt(key, load, number + 1);
    };
    retryTimers.set(key, setTimeout(again, RETRY_DELAY_MS));
    return;
  }
  inFlight.delete(key);
  if (answer && !answer.retry) setLinkFavicon(key, answer.icon);
  else if (!answer || users.has(key)) lastFailure.set(key, Date.now());
}
