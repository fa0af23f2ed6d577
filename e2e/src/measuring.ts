import type { Browser, Page } from 'playwright-core';
import { PHONE } from './browser';

export const median = (values: number[]) =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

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
`;

/** When the page has painted the text. */
export const painted = (page: Page, text: string) =>
  page.evaluate<number>(`painted(${JSON.stringify(text)})`);

/** When the page was last tapped. */
export const lastTap = (page: Page) => page.evaluate<number>('lastTap');

/** How long each key press since the last call took to be painted. */
export const keyTimes = (page: Page) => page.evaluate<number[]>('keyTimes.splice(0)');
