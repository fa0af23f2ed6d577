import type { Browser } from 'playwright-core';
import { PHONE } from './browser';

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

/** How much slower than this machine a phone is. */
const SLOWDOWN = 4;

/** A page with the processor of a phone. */
export async function openSlowPage(browser: Browser, address: string, choices = {}) {
  const localStorage = Object.entries<string>(choices).map(([name, value]) => ({ name, value }));
  const context = await browser.newContext({
    ...PHONE,
    locale: 'en-US',
    storageState: { cookies: [], origins: [{ origin: address, localStorage }] },
  });
  const page = await context.newPage();
  await page.addInitScript(MEASURING);
  await page.goto(address);
  const session = await context.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
  return { page, session };
}

/**
 * Runs in the page: `painted(text)` resolves to the moment at which it has just painted the text,
 * `pressed` and `typed` are explained where they are used. A text, since what compiles this file would
 * add calls to it that the page does not know.
 */
const MEASURING = `
  const nextPaint = () => new Promise((done) =>
    requestAnimationFrame(() => setTimeout(() => done(performance.now()))));
  const isShown = (text) => [...document.querySelectorAll('[dir=auto]')]
    .some((part) => part.textContent.includes(text) && part.checkVisibility());
  globalThis.painted = async (text) => {
    while (!isShown(text)) await new Promise(requestAnimationFrame);
    return nextPaint();
  };
  addEventListener('click', ({ timeStamp }) => { globalThis.tappedAt = timeStamp; }, true);
  globalThis.keyTimes = [];
  addEventListener('keydown', async ({ timeStamp }) => {
    keyTimes.push(await nextPaint() - timeStamp);
  }, true);
`;
