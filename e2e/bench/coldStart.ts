import { startLocalServer } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { median, openSlowPage } from '../src/measuring';
import { openInbox } from '../src/story';

const ROUNDS = 15;

/** Milliseconds from the start to the first painted text. */
async function startTime(page: Page, text: string): Promise<number> {
  await page.reload({ waitUntil: 'commit' });
  return page.evaluate<number>(`painted('${text}')`);
}

export default async function measure() {
  const own = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  const blank = await startLocalServer({ appFolder: process.env.WEMBLIX_BLANK_APP });
  const browser = await launchBrowser();
  const { page } = await openSlowPage(browser, own.address);
  await openInbox(page);
  const { page: blankPage } = await openSlowPage(browser, blank.address);

  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const blankTime = await startTime(blankPage, 'Blank');
    const time = await startTime(page, 'Otto');
    console.error(blankTime, time);
    ratios.push(time / blankTime);
  }
  await browser.close();
  await Promise.all([own.stop(), blank.stop()]);
  const name = 'cold start up to the painted inbox, against a blank app';
  return [{ name, ratio: median(ratios), goal: 1.5 }];
}
