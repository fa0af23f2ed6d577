import { startLocalServer } from '@wemblix/local-server';
import type { Browser } from 'playwright-core';
import { launchBrowser, PHONE } from '../src/browser';

const ROUNDS = 9;
const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

/** Milliseconds from the address to the first painted text, with the processor slowed four times. */
async function timeToPaint(browser: Browser, address: string): Promise<number> {
  const context = await browser.newContext(PHONE);
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.goto(address, { waitUntil: 'commit' });
  await page.waitForFunction(() => document.body?.textContent?.trim());
  const time = await page.evaluate(
    () => new Promise<number>((done) => requestAnimationFrame(() => done(performance.now()))),
  );
  await context.close();
  return time;
}

export default async function measure() {
  const own = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  const blank = await startLocalServer({ appFolder: process.env.WEMBLIX_BLANK_APP });
  const browser = await launchBrowser();
  const ratios: number[] = [];
  await timeToPaint(browser, own.address);
  for (let round = 0; round < ROUNDS; round += 1) {
    const blankTime = await timeToPaint(browser, blank.address);
    ratios.push((await timeToPaint(browser, own.address)) / blankTime);
  }
  await browser.close();
  await Promise.all([own.stop(), blank.stop()]);
  return [{ name: 'cold start against a blank app', ratio: median(ratios), goal: 1.5 }];
}
