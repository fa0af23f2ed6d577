import { startLocalServer } from '@wemblix/local-server';
import { launchBrowser } from '../src/browser';
import { keyTimes, median, openSlowPage } from '../src/measuring';
import { button, chat, openInbox } from '../src/story';

const MESSAGES = 500;
const EVENTS_PER_SECOND = 100;
const KEY_PAUSE_MS = 30;
const TWO_FRAMES_MS = 2 * 16.7;

export default async function measure() {
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  server.fillThread('bot-otto', MESSAGES);
  const browser = await launchBrowser();
  const page = await openSlowPage(browser, server.address, { 'wemblet.responseStreaming': 'on' });
  await openInbox(page);
  await chat(page, 'Otto').click();
  const field = page.getByRole('textbox', { name: 'Message Otto' });
  await field.fill('long');
  server.setPace(1000 / EVENTS_PER_SECOND);
  await button(page, 'Send').click();
  await page.getByText('1. Where we stand').waitFor();
  await keyTimes(page);
  while (await button(page, 'Stop').isVisible()) {
    await field.press('a');
    await page.waitForTimeout(KEY_PAUSE_MS);
  }
  const times = await keyTimes(page);
  await browser.close();
  await server.stop();
  const name = `key press to paint, while a reply streams into a thread of ${MESSAGES} messages, against two frames`;
  return [{ name, ratio: median(times) / TWO_FRAMES_MS, goal: 1 }];
}
