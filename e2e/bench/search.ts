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
  const letterTime = async () => {
    await field.fill('');
    // Each letter leaves all bots in the list.
    return keyTime(page, () => field.pressSequentially('ready', { delay: 150 }));
  };
  return { letterTime, close };
}

export default async function measure() {
  const browser = await launchBrowser();
  const many = await openSearch(browser, MANY);
  const few = await openSearch(browser, FEW);
  const ratio = await medianRatio(ROUNDS, many.letterTime, few.letterTime);
  await Promise.all([many.close(), few.close()]);
  await browser.close();
  const name = `processor time of a letter in the search among ${MANY} chats, against ${FEW}`;
  return [{ name, ratio, goal: 2 }];
}
