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

// The watchdog: a start that takes too long is reported once, with the steps that hold it up. Only
// the time in front counts, for the phone hardly lets the app run behind others.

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

/** Ends the watchdog for good. */
export function completeMobileStartup(): void {
  clearTimeout(timer);
  unsubscribe?.();
}

/** The start has come as far as drawing. */
export function markMobileStartupMounted(): void {
  isMounted = true;
}

/** Waits for a step of the start, which the watchdog names as long as it goes on. */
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

/** The server that the device belongs to, before anything is loaded; null when it can't be told. */
export function storedServerOrigin(): string | null {
  try {
    const { protocol, origin } = new URL(readStoredNow(API_BASE_STORAGE_KEY) || DEFAULT_API);
    return protocol === 'https:' || protocol === 'http:' ? origin : null;
  } catch {
    return null;
  }
}

/** Has errors reported to the server in use, from the first moment on and wherever the app goes. */
export function startMobileMonitoring(): void {
  const origin = storedServerOrigin();
  if (origin) void configureMobileMonitoring(origin, {}, sendTo(origin));
  followServer().catch((error) => reportMobileError(error, OPERATION));
}

/** A gateway before the server lets only requests with its own headers pass. */
const sendTo = (apiBase: string) => (url: string, init: RequestInit) =>
  fetchServer(url, init, apiBase);

async function followServer() {
  const configure = async () => {
    // Until then the default server answers, and the session is none of its business.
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
