/*
 * Compares the CPU time of typing in a chat of 500 messages with typing in a bare text area, first
 * in a quiet chat, then while a reply streams in. `measure` runs the two cases one after the other
 * in a shared browser, so that they don't compete for the processor. Within a case, `medianRatio`
 * gets one function for the chat and one for the plain field.
 */
import type { Browser, Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTime, medianRatio, openBarePage, openSlowInbox } from '../src/measuring';
import { button, chat } from '../src/story';

const ROUNDS = 9;
const MESSAGES = 500;
const EVENTS_PER_SECOND = 100;
const KEYS = 20;
const KEY_PAUSE_MS = 50;

const keystrokeTime = (page: Page) =>
  keyTime(page, async () => {
    // With 20 keys and a pause of 50 ms after each, a measurement spans at least one second.
    for (let key = 0; key < KEYS; key += 1) {
      // Don't use a locator, which would add to the CPU time of the page.
      await page.keyboard.press('a');
      await page.waitForTimeout(KEY_PAUSE_MS);
    }
  });

/** Compares a keystroke in a long thread with one in a plain text field. */
async function typingRatio(browser: Browser, isStreaming: boolean) {
  // The pace is the time between events: 1000 / 100 = 10 ms.
  const { page, close } = await openSlowInbox(
    browser,
    (server) => server.fillThread('bot-otto', MESSAGES),
    {
      pace: 1000 / EVENTS_PER_SECOND,
      slowdown: 1,
      choices: { 'wemblet.responseStreaming': 'on' },
    },
  );
  // Key presses go to the focused element, hence the `autofocus`.
  const plain = await openBarePage(browser, '<textarea autofocus></textarea>');
  await chat(page, 'Otto').click();
  const field = page.getByRole('textbox', { name: 'Message Otto' });
  const stop = button(page, 'Stop');
  const ratio = await medianRatio(
    ROUNDS,
    async () => {
      if (isStreaming) {
        // The inbox beneath may contain the same text.
        const headings = page.getByText('1. Where we stand').filter({ visible: true });
        // Counting before sending tells the new reply from older ones: with two headings present,
        // `nth(2)` is the third, which appears when the new reply has begun.
        const count = await headings.count();
        await field.fill('long');
        await button(page, 'Send').click();
        await headings.nth(count).waitFor();
      }
      // Resets the draft to one letter, so that it doesn't grow from round to round, and focuses
      // the field for the key presses.
      await field.fill('a');
      const time = await keystrokeTime(page);
      if (isStreaming) {
        // The reply is stopped after the time was taken, and must have ended before the next round
        // sends its own message.
        await stop.click();
        await stop.waitFor({ state: 'hidden' });
      }
      return time;
    },
    () => keystrokeTime(plain),
  );
  await plain.context().close();
  await close();
  return ratio;
}

export default async function measure() {
  const browser = await launchBrowser();
  const results = [];
  for (const isStreaming of [false, true])
    results.push({
      name: `CPU time per keystroke in a chat${isStreaming ? ' while a reply streams in' : ''} vs. a plain text field`,
      ratio: await typingRatio(browser, isStreaming),
      goal: 4,
    });
  await browser.close();
  return results;
}
