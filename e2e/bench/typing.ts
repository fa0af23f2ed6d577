import { startLocalServer } from '@wemblix/local-server';
import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTimes, median, openSlowPage, PHONE_SLOWDOWN } from '../src/measuring';
import { button, chat, openInbox } from '../src/story';

const MESSAGES = 500;
const EVENTS_PER_SECOND = 100;
const KEY_PAUSE_MS = 30;
const TWO_FRAMES_MS = 2 * 16.7;

/** Milliseconds from a key press to its paint, while a reply streams into the thread. */
async function keyTime(browser: Browser, slowdown: number): Promise<number> {
  const server = await startLocalServer({
    appFolder: process.env.WEMBLIX_APP,
    pace: 1000 / EVENTS_PER_SECOND,
  });
  server.fillThread('bot-otto', MESSAGES);
  const choices = { 'wemblet.responseStreaming': 'on' };
  const page = await openSlowPage(browser, server.address, { slowdown, choices });
  await openInbox(page);
  await chat(page, 'Otto').click();
  const field = page.getByRole('textbox', { name: 'Message Otto' });
  await field.fill('long');
  await button(page, 'Send').click();
  await page.getByText('1. Where we stand').waitFor();
  await keyTimes(page);
  while (await button(page, 'Stop').isVisible()) {
    await field.press('a');
    await page.waitForTimeout(KEY_PAUSE_MS);
  }
  const times = await keyTimes(page);
  await page.context().close();
  await server.stop();
  return median(times);
}

export default async function measure() {
  const browser = await launchBrowser();
  const name = 'from a key press to its paint while a reply streams in, against two frames';
  const results = [
    { name, ratio: (await keyTime(browser, 1)) / TWO_FRAMES_MS, goal: 1 },
    {
      name: `${name}, processor slowed ${PHONE_SLOWDOWN} times`,
      ratio: (await keyTime(browser, PHONE_SLOWDOWN)) / TWO_FRAMES_MS,
      goal: 2,
    },
  ];
  await browser.close();
  return results;
}
