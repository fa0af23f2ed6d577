import { startLocalServer } from '@wemblix/local-server';
import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { lastTap, median, openSlowPage, painted } from '../src/measuring';
import { chat, openInbox } from '../src/story';

const ROUNDS = 7;
const MANY = 100;
const FEW = 3;
const LATENCY_MS = 200;

/** The app of somebody with so many spaces, far from the server. */
async function openApp(browser: Browser, spaceCount: number) {
  const server = await startLocalServer({
    appFolder: process.env.WEMBLIX_APP,
    latency: LATENCY_MS,
  });
  const more = spaceCount - server.world.spaces.size;
  server.addBots(more, more);
  const page = await openSlowPage(browser, server.address, { slowdown: 1 });
  await openInbox(page);
  return { server, page };
}

/** Milliseconds from the tap on a chat to a message in it that the device does not know yet. */
async function openingTime({ server, page }: Awaited<ReturnType<typeof openApp>>, news: string) {
  server.receive('bot-otto', news);
  // The inbox shows the last message.
  server.receive('bot-otto', 'That is all.');
  // Nothing that the last start still asked for may count.
  await page.goto('about:blank');
  await page.waitForTimeout(2 * LATENCY_MS);
  server.requests.length = 0;
  await page.goto(server.address);
  // The app has begun to look through the spaces.
  while (!server.requests.some(({ path }) => path === 'bots/listArchived'))
    await page.waitForTimeout(10);
  const shown = painted(page, news);
  await chat(page, 'Otto').click();
  return (await shown) - (await lastTap(page));
}

export default async function measure() {
  const browser = await launchBrowser();
  const many = await openApp(browser, MANY);
  const few = await openApp(browser, FEW);
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const news = `News ${round} of today`;
    const fewTime = await openingTime(few, news);
    ratios.push((await openingTime(many, news)) / fewTime);
  }
  await browser.close();
  await Promise.all([many, few].map(({ server }) => server.stop()));
  const name = `from the tap on a chat to its news, right after the start with ${MANY} spaces, against ${FEW}`;
  return [{ name, ratio: median(ratios), goal: 1.5 }];
}
