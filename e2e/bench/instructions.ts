/*
 * Compares the CPU time per keystroke in a very long instructions field with that in a short one.
 * Each length gets its own app, and both stay open until the ratio is known.
 */
import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTime, medianRatio, openSlowInbox } from '../src/measuring';

const LONG = 19_000;
const SHORT = 100;
const ROUNDS = 9;
const SENTENCE = 'Answer every letter within a day, and be kind. ';

/** Opens the settings of a bot whose instructions have this length. */
async function openInstructions(browser: Browser, length: number) {
  // A fractional count is cut off, so the text is slightly shorter than asked: 19,000 / 47 gives
  // 404 sentences or 18,988 characters, and 100 / 47 gives 2 sentences or 94.
  const instructions = SENTENCE.repeat(length / SENTENCE.length);
  const { server, page, close } = await openSlowInbox(
    browser,
    ({ world }) => world.changeInstructions('bot-otto', instructions, 'Edited'),
    { slowdown: 1 },
  );
  await page.goto(`${server.address}/bot-settings?botId=bot-otto&focus=model`);
  const field = page.getByRole('textbox', { name: 'Instructions' });
  // Typing starts at the end of the text. The letters are not removed, so each measurement leaves
  // the field ten characters longer.
  await field.press('Control+End');
  const keystrokeTime = () =>
    keyTime(page, () => field.pressSequentially('aaaaaaaaaa', { delay: 50 }));
  return { keystrokeTime, close };
}

export default async function measure() {
  const browser = await launchBrowser();
  const long = await openInstructions(browser, LONG);
  const short = await openInstructions(browser, SHORT);
  const ratio = await medianRatio(ROUNDS, long.keystrokeTime, short.keystrokeTime);
  await Promise.all([long.close(), short.close()]);
  await browser.close();
  const name = `CPU time per keystroke in instructions of ${LONG} vs. ${SHORT} characters`;
  return [{ name, ratio, goal: 2.5 }];
}
