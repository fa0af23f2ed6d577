import { startLocalServer } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { cpuTimeOf, medianRatio, openSlowPage, painted } from '../src/measuring';
import { chat, goBack, openInbox } from '../src/story';

const ROUNDS = 9;
const SETTLE_MS = 1500;

/** CPU time from the start until the text is painted, in milliseconds. */
async function startTime(page: Page, text: string): Promise<number> {
  const time = await cpuTimeOf(page, async () => {
    await page.reload({ waitUntil: 'commit' });
    await painted(page, text);
  });
  // Let the app finish loading, which would slow down the next start.
  await page.waitForTimeout(SETTLE_MS);
  return time;
}

/** CPU time from the start until a chat is open that is tapped as soon as the inbox is painted. */
async function chatTime(page: Page): Promise<number> {
  // Locate the chat before the reload: a locator would be slow while the app loads.
  const { x, y } = (await chat(page, 'Otto').boundingBox())!;
  const time = await cpuTimeOf(page, async () => {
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
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  const blankServer = await startLocalServer({ appFolder: process.env.WEMBLIX_BLANK_APP });
  const browser = await launchBrowser();
  const page = await openSlowPage(browser, server.address, { slowdown: 1 });
  const blankPage = await openSlowPage(browser, blankServer.address, { slowdown: 1 });
  await openInbox(page);
  const inboxTime = () => startTime(page, 'Otto');
  const blankTime = () => startTime(blankPage, 'Blank');
  // Browsers cache compiled scripts from the third load on. The Android app is always compiled.
  for (let start = 0; start < 3; start += 1) {
    await blankTime();
    await inboxTime();
  }
  const inbox = await medianRatio(ROUNDS, inboxTime, blankTime);
  await chatTime(page);
  const openChat = await medianRatio(ROUNDS, () => chatTime(page), blankTime);
  await browser.close();
  await Promise.all([server.stop(), blankServer.stop()]);
  return [
    {
      name: 'CPU time of a cold start until the inbox is painted vs. a blank app',
      ratio: inbox,
      goal: 1.7,
    },
    {
      name: 'CPU time of a cold start until a chat is open that is tapped at the first paint vs. a blank app',
      ratio: openChat,
      // This includes loading the router, the whole inbox and the chat.
      goal: 7,
    },
  ];
}
