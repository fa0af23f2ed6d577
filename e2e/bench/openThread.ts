import type { Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { lastTap, medianRatio, openSlowInbox, painted, slowDown } from '../src/measuring';
import { button, chat, goBack } from '../src/story';

const ROUNDS = 15;
const LONG = 2000;
const SHORT = 20;
const SCROLL_FRAMES = 100;

/** Milliseconds from the tap on a chat to a text in it, which the device has kept from the first time. */
export async function openingTime(page: Page, name: string, text: string): Promise<number> {
  const shown = painted(page, text);
  await chat(page, name).click();
  const time = (await shown) - (await lastTap(page));
  await goBack(page);
  await chat(page, name).waitFor();
  return time;
}

/** The inbox shows the very last message too. */
const lastButOne = (count: number) => `${count - 1}: `;

/** Loads all that was ever said in the chat, as somebody does who looks for its beginning. */
async function loadWhole(page: Page) {
  await slowDown(page, 1);
  await page.getByText(lastButOne(LONG)).hover();
  const earlier = button(page, 'Load earlier messages');
  while (!(await page.getByText(/^1: /).count())) {
    await page.mouse.wheel(0, -100_000);
    if (await earlier.isEnabled({ timeout: 100 }).catch(() => false)) await earlier.click();
  }
  await slowDown(page);
}

/** Milliseconds from one frame to the next while the messages are scrolled up and down. */
async function scrollFrameTime(page: Page, text: string): Promise<number> {
  const message = page.getByText(text).last();
  return message.evaluate(async (inside, frames) => {
    let list = inside.parentElement!;
    while (getComputedStyle(list).overflowY !== 'auto') list = list.parentElement!;
    const start = await new Promise<number>(requestAnimationFrame);
    let last = start;
    for (let frame = 0; frame < frames; frame += 1) {
      list.scrollTop = -30 * Math.abs((frame % 20) - 10);
      last = await new Promise<number>(requestAnimationFrame);
    }
    return (last - start) / frames;
  }, SCROLL_FRAMES);
}

/** How much longer a frame takes while somebody scrolls in a long chat that is loaded to its beginning. */
async function scrollRatio(page: Page): Promise<number> {
  await chat(page, 'Otto').click();
  await loadWhole(page);
  const long = await scrollFrameTime(page, lastButOne(LONG));
  await goBack(page);
  await chat(page, 'Juno').click();
  const short = await scrollFrameTime(page, lastButOne(SHORT));
  await goBack(page);
  await chat(page, 'Juno').waitFor();
  return long / short;
}

export default async function measure() {
  const browser = await launchBrowser();
  const { page, close } = await openSlowInbox(browser, (server) => {
    server.fillThread('bot-otto', LONG);
    server.fillThread('bot-juno', SHORT);
  });
  const scrolling = await scrollRatio(page);
  const openLong = () => openingTime(page, 'Otto', lastButOne(LONG));
  const openShort = () => openingTime(page, 'Juno', lastButOne(SHORT));
  const opening = await medianRatio(ROUNDS, openLong, openShort);
  await close();
  await browser.close();
  const compared = `against one of ${SHORT}`;
  return [
    {
      name: `from the tap to the text of a thread of ${LONG} messages, as many kept as the device keeps, ${compared}`,
      ratio: opening,
      goal: 1.3,
    },
    {
      name: `frames while scrolling in a thread with all of its ${LONG} messages loaded, ${compared}`,
      ratio: scrolling,
      goal: 1.5,
    },
  ];
}
