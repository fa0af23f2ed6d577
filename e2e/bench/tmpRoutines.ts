/*
 * Measures how much slower typing gets as a bot's instructions grow: the median time from key
 * press to paint in long instructions is divided by the one in short instructions. Both runs share
 * a browser but not a server or a page, so the second starts without the first one's edits.
 */
import { startLocalServer } from '@wemblix/local-server';
import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTimes, median, openSlowPage } from '../src/measuring';
import { openInbox } from '../src/story';

const LONG = 19_000;
const SHORT = 100;
const KEYS = 40;
const KEY_PAUSE_MS = 50;
const SENTENCE = 'Answer every letter within a day, and be kind. ';

/** Milliseconds from a key press to its paint, in instructions of so many characters. */
async function keyTime(browser: Browser, length: number): Promise<number> {
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  // `repeat` drops the fraction of its count, so the text is slightly shorter than asked: 100 / 47
  // gives 2 sentences or 94 characters, and 19,000 / 47 gives 404 sentences or 18,988 characters.
  const instructions = SENTENCE.repeat(length / SENTENCE.length);
  server.world.changeInstructions('bot-otto', instructions, 'Edited');
  const page = await openSlowPage(browser, server.address);
  await openInbox(page);
  await page.goto(`${server.address}/bot-settings?botId=bot-otto&focus=model`);
  const field = page.getByRole('textbox', { name: 'Instructions' });
  await field.press('Control+End');
  // Any non-empty value of HIDE turns this on, even "0". The height of the parent is fixed first,
  // because it could shrink once the sibling leaves the layout.
  if (process.env.HIDE) await page.evaluate(`(() => { const f = document.querySelector('textarea[aria-label=Instructions]'); const h = f.parentElement.offsetHeight; f.parentElement.style.height = h + 'px'; f.previousElementSibling.style.display = 'none'; })()`);
  // The result is dropped, since the median must come from the call after the loop.
  await keyTimes(page);
  for (let key = 0; key < KEYS; key += 1) {
    await field.press('a');
    await page.waitForTimeout(KEY_PAUSE_MS);
  }
  const times = await keyTimes(page);
  await page.context().close();
  await server.stop();
  console.error(length, median(times)); return median(times);
}

export default async function measure() {
  const browser = await launchBrowser();
  const short = await keyTime(browser, SHORT);
  const long = await keyTime(browser, LONG);
  await browser.close();
  const name = `from a key press to its paint in instructions of ${LONG} characters, against ${SHORT}`;
  return [{ name, ratio: long / short, goal: 2 }];
}
