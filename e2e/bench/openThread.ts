import type { Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { lastTap, medianRatio, openSlowInbox, painted, slowDown } from '../src/measuring';
import { button, chat, goBack } from '../src/story';

const ROUNDS = 15;
const LONG = 2000;
const SHORT = 20;
const SCROLL_FRAMES = 100;

/** Milliseconds from the tap on a chat until a cached text in it is painted. */
export async function openingTime(page: Page, name: string, text: string): Promise<number> {
  const shown = painted(page, text);
  await chat(page, name).click();
  const time = (await shown) - (await lastTap(page));
  await goBack(page);
  await chat(page, name).waitFor();
  return time;
}

/** The start of the second to last message. The inbox shows the last one, too. */
const secondToLast = (count: number) => `${count - 1}: `;

/** Scrolls up until all messages are loaded. */
async function loadAllMessages(page: Page) {
  await slowDown(page, 1);
  await page.getByText(secondToLast(LONG)).hover();
  const earlier = button(page, 'Load earlier messages');
  while (!(await page.getByText(/^1: /).count())) {
    await page.mouse.wheel(0, -100_000);
    if (await earlier.isEnabled({ timeout: 100 }).catch(() => false)) await earlier.click();
  }
  await slowDown(page);
}

/** Average duration of a frame while scrolling up and down, in milliseconds. */
async function scrollFrameTime(page: Page, text: string): Promise<number> {
  const message = page.getByText(text).last();
  return message.evaluate(async (element, frames) => {
    let list = element.parentElement!;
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

/** Compares the frame time while scrolling in a long thread with that of a short one. */
async function scrollRatio(page: Page): Promise<number> {
  await chat(page, 'Otto').click();
  await loadAllMessages(page);
  const long = await scrollFrameTime(page, secondToLast(LONG));
  await goBack(page);
  await chat(page, 'Juno').click();
  const short = await scrollFrameTime(page, secondToLast(SHORT));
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
  const openLong = () => openingTime(page, 'Otto', secondToLast(LONG));
  const openShort = () => openingTime(page, 'Juno', secondToLast(SHORT));
  const opening = await medianRatio(ROUNDS, openLong, openShort);
  await close();
  await browser.close();
  return [
    {
      name: `time from the tap to the text of a cached thread of ${LONG} vs. ${SHORT} messages`,
      ratio: opening,
      goal: 1.3,
    },
    {
      name: `frame time while scrolling in a fully loaded thread of ${LONG} vs. ${SHORT} messages`,
      ratio: scrolling,
      goal: 1.5,
    },
  ];
}
