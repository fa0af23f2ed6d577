import type { Browser } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { lastTap, medianRatio, openSlowInbox, painted } from '../src/measuring';
import { chat } from '../src/story';

const ROUNDS = 7;
const MANY = 100;
const FEW = 3;
const LATENCY_MS = 200;

/** Opens the app with this many spaces and a slow connection. */
const openApp = (browser: Browser, spaceCount: number) =>
  openSlowInbox(
    browser,
    (server) => {
      const more = spaceCount - server.world.spaces.size;
      server.addBots(more, more);
    },
    { latency: LATENCY_MS, slowdown: 1 },
  );

/** Milliseconds from the tap on a chat until a new message is painted that isn't cached. */
async function openingTime(
  { server, page }: Awaited<ReturnType<typeof openApp>>,
  newMessage: string,
) {
  server.receive('bot-otto', newMessage);
  // The inbox shows the last message, so the measured one must not be the last.
  server.receive('bot-otto', 'That is all.');
  // Wait until the requests of the previous start have arrived.
  await page.goto('about:blank');
  await page.waitForTimeout(2 * LATENCY_MS);
  server.requests.length = 0;
  await page.goto(server.address);
  // Wait until the app starts to refetch.
  while (!server.requests.some(({ path }) => path === 'spaces/list')) await page.waitForTimeout(10);
  const shown = painted(page, newMessage);
  await chat(page, 'Otto').click();
  return (await shown) - (await lastTap(page));
}

/** Long enough for two consecutive requests per space. */
const START_MS = 30_000;

/** Number of requests when the app starts and is not used. */
async function requestsAtStart({ server, page }: Awaited<ReturnType<typeof openApp>>) {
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
  const messageOf = (round: number) => `News ${round} of today`;
  const ratio = await medianRatio(
    ROUNDS,
    (round) => openingTime(many, messageOf(round)),
    (round) => openingTime(few, messageOf(round)),
  );
  const [manyRequests, fewRequests] = await Promise.all([
    requestsAtStart(many),
    requestsAtStart(few),
  ]);
  await Promise.all([many.close(), few.close()]);
  await browser.close();
  const compared = `with ${MANY} vs. ${FEW} spaces`;
  return [
    {
      name: `time from the tap on a chat to a new message, right after the start ${compared}`,
      ratio,
      goal: 1.5,
    },
    { name: `requests at the start ${compared}`, ratio: manyRequests / fewRequests, goal: 1.2 },
  ];
}
