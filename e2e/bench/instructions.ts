import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTime, openSlowInbox } from '../src/measuring';

const LONG = 19_000;
const SHORT = 100;
const KEYS = 40;
const KEY_PAUSE_MS = 50;
const SENTENCE = 'Answer every letter within a day, and be kind. ';

/** Milliseconds from a key press to its paint, in instructions of so many characters. */
async function typingTime(browser: Browser, length: number): Promise<number> {
  const instructions = SENTENCE.repeat(length / SENTENCE.length);
  const { server, page, close } = await openSlowInbox(browser, ({ world }) =>
    world.changeInstructions('bot-otto', instructions, 'Edited'),
  );
  await page.goto(`${server.address}/bot-settings?botId=bot-otto&focus=model`);
  const field = page.getByRole('textbox', { name: 'Instructions' });
  await field.press('Control+End');
  const time = await keyTime(page, async () => {
    for (let key = 0; key < KEYS; key += 1) {
      await field.press('a');
      await page.waitForTimeout(KEY_PAUSE_MS);
    }
  });
  await close();
  return time;
}

export default async function measure() {
  const browser = await launchBrowser();
  const short = await typingTime(browser, SHORT);
  const long = await typingTime(browser, LONG);
  await browser.close();
  const name = `from a key press to its paint in instructions of ${LONG} characters, against ${SHORT}`;
  return [{ name, ratio: long / short, goal: 2 }];
}
