import { setTimeout } from 'node:timers/promises';
import { type LocalServer, type LocalServerOptions, startLocalServer } from '@wemblix/local-server';
import type { Browser, Page } from 'playwright-core';
import { launchBrowser, PHONE } from './browser';
import { openInbox } from './story';

export const median = (values: number[]) =>
  values.toSorted((a, b) => a - b)[Math.ceil(values.length / 2) - 1] ?? 0;

/** The median of `measured / baseline`. Both are measured alternately, since other load affects both. */
export async function medianRatio(
  rounds: number,
  measured: (round: number) => Promise<number>,
  baseline: (round: number) => Promise<number>,
): Promise<number> {
  const ratios: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    const baselineTime = await baseline(round);
    ratios.push((await measured(round)) / baselineTime);
  }
  return median(ratios);
}

export const TWO_FRAMES_MS = 2 * 16.7;

/** Slowdown that simulates the CPU of a mid-range phone. */
const PHONE_SLOWDOWN = 4;

interface SlowPageOptions {
  /** CPU throttling rate; 1 disables it. */
  slowdown?: number;
  /** Stored preferences, by their storage keys. */
  choices?: Record<string, string>;
}

/** Opens the app with a throttled CPU. */
export async function openSlowPage(
  browser: Browser,
  address: string,
  { slowdown = PHONE_SLOWDOWN, choices = {} }: SlowPageOptions = {},
): Promise<Page> {
  const localStorage = Object.entries(choices).map(([name, value]) => ({ name, value }));
  const context = await browser.newContext({
    ...PHONE,
    storageState: { cookies: [], origins: [{ origin: address, localStorage }] },
  });
  const page = await context.newPage();
  await page.addInitScript(STOPWATCH);
  await slowDown(page, slowdown);
  await page.goto(address);
  return page;
}

export async function slowDown(page: Page, rate = PHONE_SLOWDOWN): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate });
}

const BARE_PAGE = 'http://bare.test/';

/** Opens a page that contains only `body`, as a baseline for the cost of the browser itself. */
export async function openBarePage(browser: Browser, body: string): Promise<Page> {
  const context = await browser.newContext(PHONE);
  await context.route(BARE_PAGE, (route) =>
    route.fulfill({ body: `<!doctype html>${body}`, contentType: 'text/html' }),
  );
  const page = await context.newPage();
  await page.goto(BARE_PAGE);
  return page;
}

/** Starts a server, adds records to it with `fill`, and opens the inbox with a throttled CPU. */
export async function openSlowInbox(
  browser: Browser,
  fill: (server: LocalServer) => void,
  { slowdown, choices, ...options }: SlowPageOptions & LocalServerOptions = {},
) {
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP, ...options });
  fill(server);
  const page = await openSlowPage(browser, server.address, { slowdown, choices });
  await openInbox(page);
  const close = async () => {
    await page.context().close();
    await server.stop();
  };
  return { server, page, close };
}

/**
 * Runs in the page. This is a string because compilers add calls of helpers that don't exist there.
 * Times are in milliseconds since the navigation started.
 */
const STOPWATCH = `
  const endOfFrame = () => new Promise((done) => setTimeout(() => done(performance.now())));
  const nextPaint = () => new Promise(requestAnimationFrame).then(endOfFrame);
  const isShown = (text) => [...document.querySelectorAll('[dir=auto]')]
    .some((element) => element.textContent.includes(text) && element.checkVisibility());
  globalThis.painted = async (text) => {
    do await new Promise(requestAnimationFrame); while (!isShown(text));
    return endOfFrame();
  };
  addEventListener('click', async ({ timeStamp }) => {
    globalThis.lastTap = timeStamp;
    globalThis.tapTime = await nextPaint() - timeStamp;
  }, true);
`;

/** Waits until the text is painted, and returns the time. */
export const painted = (page: Page, text: string) =>
  page.evaluate<number>(`painted(${JSON.stringify(text)})`);

/** Time of the last tap. */
export const lastTap = (page: Page) => page.evaluate<number>('lastTap');

/** Milliseconds from a tap to the next paint. */
export async function tapTime(page: Page, tap: () => Promise<void>): Promise<number> {
  await page.evaluate('tapTime = 0');
  await tap();
  return (await page.waitForFunction<number>('tapTime')).jsonValue();
}

/** CPU time of the page's main thread during an action, in milliseconds. Unaffected by other load. */
export async function cpuTimeOf(page: Page, action: () => Promise<void>): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const read = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'ThreadTime')!.value * 1000;
  };
  const before = await read();
  await action();
  const time = (await read()) - before;
  await session.detach();
  return time;
}

/** Times are in microseconds. */
interface TraceEvent {
  name: string;
  /** Thread id. */
  tid: number;
  ts: number;
  dur?: number;
  /** CPU time within `dur`. */
  tdur: number;
  args: { data?: { type?: string; timeStamp: number; commitFinishTime?: number } };
}

/**
 * CPU time of the page's main thread from a key press to the end of the frame that shows it, in
 * milliseconds. Returns the average of all keys that `type` presses.
 */
export async function keyTime(page: Page, type: () => Promise<void>): Promise<number> {
  const browser = page.context().browser()!;
  const categories = ['-*', 'devtools.timeline', 'disabled-by-default-devtools.timeline'];
  await browser.startTracing(page, { categories });
  await type();
  // The trace contains a key once its frame is shown.
  await page.waitForTimeout(100);
  const trace: { traceEvents: TraceEvent[] } = JSON.parse(String(await browser.stopTracing()));
  const tasks = trace.traceEvents.filter(({ name, dur }) => name === 'RunTask' && dur);
  const times = trace.traceEvents.flatMap(({ name, tid, ts: start, args: { data } }) => {
    if (name !== 'EventTiming' || data?.type !== 'keydown' || !data.commitFinishTime) return [];
    const end = start + 1000 * (data.commitFinishTime - data.timeStamp);
    return tasks.reduce((sum, { tid: thread, ts, dur = 0, tdur }) => {
      const overlap = Math.min(end, ts + dur) - Math.max(start, ts);
      return thread === tid && overlap > 0 ? sum + (tdur * overlap) / dur / 1000 : sum;
    }, 0);
  });
  if (!times.length) throw new Error('The trace contains no key press');
  return times.reduce((sum, time) => sum + time, 0) / times.length;
}

const MOVING_SQUARE = `
  <div style="width: 20px; height: 20px; background: red"></div>
  <script>
    let moves = 0;
    setInterval(() => {
      document.querySelector('div').style.translate = (moves++ % 100) + 'px';
    }, 50);
  </script>`;

/** CPU time of all processes of a browser so far, in seconds. */
async function browserCpuTime(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  await session.detach();
  return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0);
}

/**
 * Compares the CPU time of a browser with that of another one, which shows only `baselineBody`: by
 * default, a small square that moves 20 times a second. Both are measured at the same time, since other
 * load affects both.
 */
export async function cpuRatio(
  browser: Browser,
  seconds: number,
  baselineBody = MOVING_SQUARE,
): Promise<number> {
  const baseline = await launchBrowser();
  await openBarePage(baseline, baselineBody);
  const read = () => Promise.all([browser, baseline].map(browserCpuTime));
  const before = await read();
  await setTimeout(seconds * 1000);
  const after = await read();
  await baseline.close();
  const [time, baselineTime] = after.map((seconds, index) => seconds - before[index]!);
  return time! / baselineTime!;
}
