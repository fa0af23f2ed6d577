import { startLocalServer } from '@wemblix/local-server';
import { launchBrowser } from '../src/browser';
import { median, openSlowPage } from '../src/measuring';
import { button, chat, openInbox } from '../src/story';

const MESSAGES = 500;
const EVENTS_PER_SECOND = 100;
const TWO_FRAMES_MS = 2 * 16.7;
const KEYS = 60;

export default async function measure() {
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  server.fillThread('bot-otto', MESSAGES);
  const browser = await launchBrowser();
  const { page, session } = await openSlowPage(browser, server.address, {
    'wemblet.responseStreaming': 'on',
  });
  if (process.env.RATE) await session.send('Emulation.setCPUThrottlingRate', { rate: +process.env.RATE });
  await openInbox(page);
  await chat(page, 'Otto').click();
  const field = page.getByRole('textbox', { name: 'Message Otto' });
  await field.fill('long');
  server.setPace(1000 / EVENTS_PER_SECOND);
  await button(page, 'Send').click();
  await page.getByText('1. Where we stand').waitFor();
  await page.evaluate('keyTimes.length = 0');
  if (process.env.PROFILE) { await session.send('Profiler.enable'); await session.send('Profiler.start'); }
  for (let key = 0; key < KEYS; key += 1) {
    await field.press('a');
    await page.waitForTimeout(30);
  }
  if (process.env.PROFILE) (await import('node:fs')).writeFileSync(process.env.PROFILE, JSON.stringify((await session.send('Profiler.stop')).profile));
  const times = await page.evaluate<number[]>('keyTimes');
  console.error(times.map(Math.round).join(' '), await button(page, 'Stop').isVisible());
  await browser.close();
  await server.stop();
  const name = `a key press painted while a reply streams into a thread of ${MESSAGES} messages, against two frames`;
  return [{ name, ratio: median(times) / TWO_FRAMES_MS, goal: 1 }];
}
