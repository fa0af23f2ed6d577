import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyEventTime, openSlowInbox, PHONE_SLOWDOWN, TWO_FRAMES_MS } from '../src/measuring';
import { button, chat } from '../src/story';

const MESSAGES = 500;
const EVENTS_PER_SECOND = 100;
const KEYS = 80;
const KEY_PAUSE_MS = 30;

/** Milliseconds from a key press to its picture, in a long thread; with a reply that streams into it. */
async function typingTime(browser: Browser, slowdown: number, isStreaming: boolean) {
  const { page, close } = await openSlowInbox(
    browser,
    (server) => server.fillThread('bot-otto', MESSAGES),
    {
      pace: 1000 / EVENTS_PER_SECOND,
      slowdown,
      choices: { 'wemblet.responseStreaming': 'on' },
    },
  );
  await chat(page, 'Otto').click();
  const field = page.getByRole('textbox', { name: 'Message Otto' });
  await field.fill(isStreaming ? 'long' : 'a');
  if (isStreaming) {
    await button(page, 'Send').click();
    await page.getByText('1. Where we stand').waitFor();
  }
  await field.focus();
  const time = await keyEventTime(page, async () => {
    for (let key = 0; key < KEYS; key += 1) {
      // Not by the field: looking for it would keep the page busy.
      await page.keyboard.press('a');
      await page.waitForTimeout(KEY_PAUSE_MS);
    }
  });
  await close();
  return time;
}

export default async function measure() {
  const browser = await launchBrowser();
  const results = [];
  for (const isStreaming of [false, true])
    for (const slowdown of [1, PHONE_SLOWDOWN]) {
      const name = `from a key press to its picture${isStreaming ? ' while a reply streams in' : ''}, against two frames`;
      results.push({
        name: slowdown === 1 ? name : `${name}, processor slowed ${slowdown} times`,
        ratio: (await typingTime(browser, slowdown, isStreaming)) / TWO_FRAMES_MS,
        goal: 1,
      });
    }
  await browser.close();
  return results;
}
