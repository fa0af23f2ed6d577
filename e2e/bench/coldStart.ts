import { startLocalServer } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { medianRatio, openSlowPage, painted, processorTimeOf } from '../src/measuring';
import { chat, goBack, openInbox } from '../src/story';

const ROUNDS = 9;
const SETTLE_MS = 1500;

/** Milliseconds of processor time from the start to the painted text. */
async function startTime(page: Page, text: string): Promise<number> {
  const time = await processorTimeOf(page, async () => {
    await page.reload({ waitUntil: 'commit' });
    await painted(page, text);
  });
  // A start that still goes on would hold up the next one.
  await page.waitForTimeout(SETTLE_MS);
  return time;
}

/** Milliseconds of processor time from the start to a text in a chat that is tapped as soon as the inbox is seen. */
async function chatTime(page: Page): Promise<number> {
  // Looked up before: while the app loads, the page would be slow to tell.
  const { x, y } = (await chat(page, 'Otto').boundingBox())!;
  const time = await processorTimeOf(page, async () => {
    await page.reload({ waitUntil: 'commit' });
    await painted(page, 'Otto');
    await page.mouse.click(x + 100, y + 20);
    await painted(page, 'Are all invoices');
  });
  await page.waitForTimeout(SETTLE_MS);
  await goBack(page);
  await chat(page, 'Otto').waitFor();
  return time;
}

export default async function measure() {
  const own = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  const blank = await startLocalServer({ appFolder: process.env.WEMBLIX_BLANK_APP });
  const browser = await launchBrowser();
  const ownPage = await openSlowPage(browser, own.address, { slowdown: 1 });
  const blankPage = await openSlowPage(browser, blank.address, { slowdown: 1 });
  await openInbox(ownPage);
  const inboxTime = () => startTime(ownPage, 'Otto');
  const blankTime = () => startTime(blankPage, 'Blank');
  // From its third start on, a browser has a script compiled, as a phone has its app.
  for (let start = 0; start < 3; start += 1) {
    await blankTime();
    await inboxTime();
  }
  const inbox = await medianRatio(ROUNDS, inboxTime, blankTime);
  await chatTime(ownPage);
  const tapped = await medianRatio(ROUNDS, () => chatTime(ownPage), blankTime);
  await browser.close();
  await Promise.all([own.stop(), blank.stop()]);
  return [
    {
      name: 'processor time of a cold start up to the painted inbox, against a blank app',
      ratio: inbox,
      goal: 1.7,
    },
    {
      name: 'processor time of a cold start up to a chat that is tapped at the first picture, against a blank app',
      ratio: tapped,
      // By then the router, the inbox and the chat are loaded and drawn.
      goal: 7,
    },
  ];
}
