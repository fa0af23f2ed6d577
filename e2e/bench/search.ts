import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTime, openSlowInbox } from '../src/measuring';
import { button } from '../src/story';

const MANY = 2000;
const FEW = 20;
const ROUNDS = 8;

/** Milliseconds from a key press in the search to its paint, with so many chats. */
async function typingTime(browser: Browser, chats: number): Promise<number> {
  const { page, close } = await openSlowInbox(browser, (server) => server.addBots(chats, 4));
  await button(page, 'Search').click();
  const field = page.getByRole('textbox', { name: 'Search' });
  await field.waitFor();
  await page.waitForTimeout(1000);
  const time = await keyTime(page, async () => {
    for (let round = 0; round < ROUNDS; round += 1) {
      // Each of these leaves all bots in the list.
      await field.pressSequentially('ready', { delay: 150 });
      await field.fill('');
    }
  });
  await close();
  return time;
}

export default async function measure() {
  const browser = await launchBrowser();
  const few = await typingTime(browser, FEW);
  const many = await typingTime(browser, MANY);
  await browser.close();
  const name = `from a key press in the search to its paint with ${MANY} chats, against ${FEW}`;
  return [{ name, ratio: many / few, goal: 2 }];
}
