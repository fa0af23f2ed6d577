import { startLocalServer } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { medianRatio, openSlowPage, painted } from '../src/measuring';
import { openInbox } from '../src/story';

const ROUNDS = 15;
const SETTLE_MS = 1500;

/** Milliseconds from the start to the painted text. */
async function startTime(page: Page, text: string): Promise<number> {
  await page.reload({ waitUntil: 'commit' });
  const time = await painted(page, text);
  // A start that still goes on would hold up the next one.
  await page.waitForTimeout(SETTLE_MS);
  return time;
}

export default async function measure() {
  const own = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  const blank = await startLocalServer({ appFolder: process.env.WEMBLIX_BLANK_APP });
  const browser = await launchBrowser();
  const ownPage = await openSlowPage(browser, own.address);
  const blankPage = await openSlowPage(browser, blank.address);
  await openInbox(ownPage);
  // From its third start on, a browser has a script compiled, as a phone has its app.
  for (let start = 0; start < 3; start += 1) {
    await startTime(blankPage, 'Blank');
    await startTime(ownPage, 'Otto');
  }
  const ratio = await medianRatio(
    ROUNDS,
    () => startTime(ownPage, 'Otto'),
    () => startTime(blankPage, 'Blank'),
  );
  await browser.close();
  await Promise.all([own.stop(), blank.stop()]);
  const name = 'cold start up to the painted inbox, against a blank app';
  return [{ name, ratio, goal: 1.5 }];
}
