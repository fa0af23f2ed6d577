import {
  configureMobileMonitoring,
  reportMobileError,
  resetMobileMonitoring,
} from '../monitoring/errorReports';
import { isAppInForeground, subscribeAppState } from '../platform/appForeground';
import { readStoredNow } from '../platform/secureStore';
import { authHeaders, isContextCurrent } from '../server/requestContext';
import { loadApiBase } from '../session/changeServer';
import { DEFAULT_API } from '../session/defaultAddress';
import {
  API_BASE_STORAGE_KEY,
  currentApiBase,
  isServerKnown,
  subscribeApiBase,
} from '../session/serverAddress';
import { fetchServer } from '../session/serverHeaders';
import { currentSessionGeneration, subscribeSessionGeneration } from '../session/sessionToken';

const OPERATION = 'mobile.startup';

// The watchdog reports a slow start-up once, with the pending steps. Only time in the foreground
// counts, since Android throttles apps in the background.

let foregroundMsLeft = 20_000;
let inFrontSince: number | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
let unsubscribe: (() => void) | undefined;
let isMounted = false;
const pendingSteps = new Set<string>();

export function startMobileStartupWatchdog(): void {
  if (unsubscribe) return;
  const resume = () => {
    if (inFrontSince !== undefined) return;
    inFrontSince = Date.now();
    timer = setTimeout(reportStall, foregroundMsLeft);
  };
  const pause = () => {
    if (inFrontSince !== undefined)
      foregroundMsLeft = Math.max(0, foregroundMsLeft - (Date.now() - inFrontSince));
    inFrontSince = undefined;
    clearTimeout(timer);
  };
  unsubscribe = subscribeAppState((state) => (state === 'active' ? resume() : pause()));
  if (isAppInForeground()) resume();
}

function reportStall() {
  const steps = [...pendingSteps].sort().join(', ') || (isMounted ? 'render' : 'router');
  reportMobileError(new Error(`Mobile startup stalled: ${steps}`), OPERATION);
  completeMobileStartup();
}

/** Stops the watchdog. */
export function completeMobileStartup(): void {
  clearTimeout(timer);
  unsubscribe?.();
}

/** Called when the first component has mounted. */
export function markMobileStartupMounted(): void {
  isMounted = true;
}

/** Awaits a step of the start-up. While it is pending, the watchdog includes it in its report. */
export async function trackMobileStartup<Result>(
  name: string,
  step: Promise<Result>,
): Promise<Result> {
  pendingSteps.add(name);
  try {
    return await step;
  } catch (error) {
    reportMobileError(error, OPERATION);
    throw error;
  } finally {
    pendingSteps.delete(name);
  }
}

/** Origin of the saved server, readable before anything else is loaded; null if it is invalid. */
export function storedServerOrigin(): string | null {
  try {
    const { protocol, origin } = new URL(readStoredNow(API_BASE_STORAGE_KEY) || DEFAULT_API);
    return protocol === 'https:' || protocol === 'http:' ? origin : null;
  } catch {
    return null;
  }
}

/** Sends error reports to the current server, also after a change of server. */
export function startMobileMonitoring(): void {
  const origin = storedServerOrigin();
  if (origin) void configureMobileMonitoring(origin, {}, sendTo(origin));
  followServer().catch((error) => reportMobileError(error, OPERATION));
}

/** Requests go through `fetchServer`, which adds the headers that a gateway may require. */
const sendTo = (apiBase: string) => (url: string, init: RequestInit) =>
  fetchServer(url, init, apiBase);

async function followServer() {
  const configure = async () => {
    // Until the address is loaded, the default server is set, which must not receive the session.
    if (!isServerKnown()) return;
    const asked = { apiBase: currentApiBase(), sessionGeneration: currentSessionGeneration() };
    const headers = await authHeaders();
    if (isContextCurrent(asked))
      await configureMobileMonitoring(asked.apiBase, headers, sendTo(asked.apiBase));
  };
  const tryToConfigure = () => void configure().catch(() => {});

  let lastAddress: string | undefined;
  subscribeApiBase(() => {
    const address = currentApiBase();
    if (lastAddress !== undefined && lastAddress !== address) resetMobileMonitoring();
    lastAddress = address;
    tryToConfigure();
  });
  subscribeSessionGeneration(() => {
    resetMobileMonitoring();
    tryToConfigure();
  });
  subscribeAppState((state) => {
    if (state === 'active') tryToConfigure();
  });
  await loadApiBase();
}
