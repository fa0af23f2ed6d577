import { type LocalServer, type LocalServerOptions, startLocalServer } from '@wemblix/local-server';
import type { Browser, Page } from 'playwright-core';
import { PHONE } from './browser';
import { openInbox } from './story';

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

/** How many times the baseline it takes. The two take turns: what else the machine does slows both. */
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

/** How much slower than this machine a plain phone is. */
export const PHONE_SLOWDOWN = 4;

interface SlowPageOptions {
  slowdown?: number;
  /** The preferences that the device already remembers, under the names of their records. */
  choices?: Record<string, string>;
}

/** The app with the processor of a phone. */
export async function openSlowPage(
  browser: Browser,
  address: string,
  { slowdown: rate = PHONE_SLOWDOWN, choices = {} }: SlowPageOptions = {},
): Promise<Page> {
  const localStorage = Object.entries(choices).map(([name, value]) => ({ name, value }));
  const context = await browser.newContext({
    ...PHONE,
    storageState: { cookies: [], origins: [{ origin: address, localStorage }] },
  });
  const page = await context.newPage();
  await page.addInitScript(STOPWATCH);
  const session = await context.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate });
  await page.goto(address);
  return page;
}

/** The same, for somebody signed in to a server of their own. `fill` gives it its records. */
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
 * What the page measures by itself. A text, since whatever compiles this file would add calls to it that
 * the page does not know. Times are milliseconds since the page was asked for.
 */
const STOPWATCH = `
  const endOfFrame = () => new Promise((done) => setTimeout(() => done(performance.now())));
  const nextPaint = () => new Promise(requestAnimationFrame).then(endOfFrame);
  const isShown = (text) => [...document.querySelectorAll('[dir=auto]')]
    .some((part) => part.textContent.includes(text) && part.checkVisibility());
  globalThis.painted = async (text) => {
    do await new Promise(requestAnimationFrame); while (!isShown(text));
    return endOfFrame();
  };
  addEventListener('click', ({ timeStamp }) => { globalThis.lastTap = timeStamp; }, true);
  globalThis.keyTimes = [];
  addEventListener('keydown', async ({ timeStamp }) => {
    keyTimes.push(await nextPaint() - timeStamp);
  }, true);
  globalThis.keyEvents = [];
  new PerformanceObserver((list) => {
    for (const { name, duration } of list.getEntries())
      if (name === 'keydown') keyEvents.push(duration);
  }).observe({ type: 'event', durationThreshold: 16 });
`;

/** When the page has painted the text. */
export const painted = (page: Page, text: string) =>
  page.evaluate<number>(`painted(${JSON.stringify(text)})`);

/** When the page was last tapped. */
export const lastTap = (page: Page) => page.evaluate<number>('lastTap');

/** Milliseconds from a key press to its paint, for the keys that `type` presses. */
export async function keyTime(page: Page, type: () => Promise<void>): Promise<number> {
  await page.evaluate('keyTimes = []');
  await type();
  return median(await page.evaluate<number[]>('keyTimes'));
}

/**
 * The same as the browser itself measures it, up to the picture on the screen. It tells of no key that
 * took less than a frame.
 */
export async function keyEventTime(page: Page, type: () => Promise<void>): Promise<number> {
  await page.evaluate('keyEvents = []');
  await keyTime(page, type);
  const [events, count] = await page.evaluate<[number[], number]>('[keyEvents, keyTimes.length]');
  const unreported = Math.max(0, count - events.length);
  return median([...events, ...new Array<number>(unreported).fill(0)]);
}
