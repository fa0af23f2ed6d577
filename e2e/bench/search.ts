/*
 * Compares the CPU time per keystroke in the search with many chats and with few. Each amount gets
 * its own app with the search already open, so only typing is measured.
 */
import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTime, medianRatio, openSlowInbox } from '../src/measuring';
import { button } from '../src/story';

const MANY = 2000;
const FEW = 20;
const ROUNDS = 9;

async function openSearch(browser: Browser, chats: number) {
  const { page, close } = await openSlowInbox(browser, (server) => server.addBots(chats, 4), {
    slowdown: 1,
  });
  await button(page, 'Search').click();
  const field = page.getByRole('textbox', { name: 'Search' });
  const keystrokeTime = async () => {
    // Empties the field before the timing starts. Otherwise the second run would search for
    // "readyready" and no longer for the prefixes from "r" to "ready".
    await field.fill('');
    // All bots match each of these prefixes.
    return keyTime(page, () => field.pressSequentially('ready', { delay: 150 }));
  };
  return { keystrokeTime, close };
}

export default async function measure() {
  const browser = await launchBrowser();
  const many = await openSearch(browser, MANY);
  const few = await openSearch(browser, FEW);
  const ratio = await medianRatio(ROUNDS, many.keystrokeTime, few.keystrokeTime);
  await Promise.all([many.close(), few.close()]);
  await browser.close();
  const name = `CPU time per keystroke in the search of ${MANY} vs. ${FEW} chats`;
  return [{ name, ratio, goal: 2 }];
}
