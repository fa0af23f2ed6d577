import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTime, openSlowInbox, PHONE_SLOWDOWN, TWO_FRAMES_MS } from '../src/measuring';
import { button, chat } from '../src/story';

const MESSAGES = 500;
const EVENTS_PER_SECOND = 100;
const KEY_PAUSE_MS = 30;

/** Milliseconds from a key press to its paint, while a reply streams into the thread. */
async function typingTime(browser: Browser, slowdown: number): Promise<number> {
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
  await field.fill('long');
  await button(page, 'Send').click();
  await page.getByText('1. Where we stand').waitFor();
  const time = await keyTime(page, async () => {
    while (await button(page, 'Stop').isVisible()) {
      await field.press('a');
      await page.waitForTimeout(KEY_PAUSE_MS);
    }
  });
  await close();
  return time;
}

export default async function measure() {
  const browser = await launchBrowser();
  const name = 'from a key press to its paint while a reply streams in, against two frames';
  const results = [
    { name, ratio: (await typingTime(browser, 1)) / TWO_FRAMES_MS, goal: 1 },
    {
      name: `${name}, processor slowed ${PHONE_SLOWDOWN} times`,
      ratio: (await typingTime(browser, PHONE_SLOWDOWN)) / TWO_FRAMES_MS,
      goal: 2,
    },
  ];
  await browser.close();
  return results;
}
