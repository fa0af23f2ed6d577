import { createListeners } from '../state/listeners';

// Icons of the sites that links lead to. The server fetches them, so that a site doesn't learn who
// reads its name. Each icon is requested once, and only while a link to its site is on screen.

export interface FaviconAnswer {
  icon: string | null;
  /** The server has no result yet. */
  retry?: boolean;
}

const ATTEMPTS = 3;
const RETRY_DELAY_MS = 10_000;
const COOL_DOWN_MS = 300_000;

/** By key; null if the site has none. */
const icons = new Map<string, string | null>();
/** The number of links on screen, by key. */
const users = new Map<string, number>();
const inFlight = new Set<string>();
const lastFailure = new Map<string, number>();
const retryTimers = new Map<string, ReturnType<typeof setTimeout>>();
const changes = createListeners();

/** The key includes the server, so that icons of different servers are never mixed. */
export const linkFaviconKey = (endpoint: string | undefined, origin: string | null): string =>
  JSON.stringify([endpoint ?? '', origin]);

export const linkFavicon = (key: string): string | null => icons.get(key) ?? null;

export const subscribeLinkFavicons = changes.subscribe;

export function setLinkFavicon(key: string, icon: string | null): void {
  icons.set(key, icon);
  changes.notify();
}

/** Registers a link on screen. Returns a function that unregisters it. */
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

/** Loads an icon, unless it is cached, being loaded, or has failed recently. */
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
    // The link keeps the globe icon, as for sites without an icon.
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
