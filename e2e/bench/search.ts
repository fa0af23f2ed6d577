import { startLocalServer } from '@wemblix/local-server';
import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTimes, median, openSlowPage } from '../src/measuring';
import { button, openInbox } from '../src/story';

const MANY = 2000;
const FEW = 20;
const ROUNDS = 8;

/** Milliseconds from a key press in the search to its paint, with so many chats. */
async function keyTime(browser: Browser, chats: number): Promise<number> {
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  server.addBots(chats, 4);
  const page = await openSlowPage(browser, server.address);
  await openInbox(page);
  await button(page, 'Search').click();
  const field = page.getByRole('textbox', { name: 'Search' });
  await field.waitFor();
  await page.waitForTimeout(1000);
  await keyTimes(page);
  for (let round = 0; round < ROUNDS; round += 1) {
    // Each of these leaves all bots in the list.
    await field.pressSequentially('ready', { delay: 150 });
    await field.fill('');
  }
  const times = await keyTimes(page);
  await page.context().close();
  await server.stop();
  return median(times);
}

export default async function measure() {
  const browser = await launchBrowser();
  const few = await keyTime(browser, FEW);
  const many = await keyTime(browser, MANY);
  await browser.close();
  const name = `from a key press in the search to its paint with ${MANY} chats, against ${FEW}`;
  return [{ name, ratio: many / few, goal: 2 }];
}
