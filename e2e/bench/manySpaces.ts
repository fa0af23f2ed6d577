import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { lastTap, medianRatio, openSlowInbox, painted } from '../src/measuring';
import { chat } from '../src/story';

const ROUNDS = 7;
const MANY = 100;
const FEW = 3;
const LATENCY_MS = 200;

/** The app of somebody with so many spaces, far from the server. */
const openApp = (browser: Browser, spaceCount: number) =>
  openSlowInbox(
    browser,
    (server) => {
      const more = spaceCount - server.world.spaces.size;
      server.addBots(more, more);
    },
    { latency: LATENCY_MS, slowdown: 1 },
  );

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
  // The app has begun to ask for what is new.
  while (!server.requests.some(({ path }) => path === 'spaces/list')) await page.waitForTimeout(10);
  const shown = painted(page, news);
  await chat(page, 'Otto').click();
  return (await shown) - (await lastTap(page));
}

/** Long enough for two questions about each space, one after the other. */
const START_MS = 30_000;

/** How many calls the server gets when the app starts and nobody touches it. */
async function callsAtStart({ server, page }: Awaited<ReturnType<typeof openApp>>) {
  await page.goto('about:blank');
  await page.waitForTimeout(2 * LATENCY_MS);
  server.requests.length = 0;
  await page.goto(server.address);
  await page.waitForTimeout(START_MS);
  return server.requests.length;
}

export default async function measure() {
  const browser = await launchBrowser();
  const many = await openApp(browser, MANY);
  const few = await openApp(browser, FEW);
  const newsOf = (round: number) => `News ${round} of today`;
  const ratio = await medianRatio(
    ROUNDS,
    (round) => openingTime(many, newsOf(round)),
    (round) => openingTime(few, newsOf(round)),
  );
  const [manyCalls, fewCalls] = await Promise.all([callsAtStart(many), callsAtStart(few)]);
  await Promise.all([many.close(), few.close()]);
  await browser.close();
  const compared = `with ${MANY} spaces, against ${FEW}`;
  return [
    {
      name: `from the tap on a chat to its news, right after the start ${compared}`,
      ratio,
      goal: 1.5,
    },
    { name: `calls at a start ${compared}`, ratio: manyCalls / fewCalls, goal: 1.2 },
  ];
}
