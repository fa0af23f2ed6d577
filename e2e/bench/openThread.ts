import type { Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { lastTap, medianRatio, openSlowInbox, painted } from '../src/measuring';
import { chat } from '../src/story';

const ROUNDS = 15;
const LONG = 2000;
const SHORT = 20;

/** Milliseconds from the tap on a chat to a text in it, which the device has kept from the first time. */
export async function openingTime(page: Page, name: string, text: string): Promise<number> {
  const shown = painted(page, text);
  await chat(page, name).click();
  const time = (await shown) - (await lastTap(page));
  await page.getByRole('link', { name: /back$/ }).click();
  await chat(page, name).waitFor();
  return time;
}

/** The inbox shows the very last message too. */
const lastButOne = (count: number) => `${count - 1}: `;

export default async function measure() {
  const browser = await launchBrowser();
  const { page, close } = await openSlowInbox(browser, (server) => {
    server.fillThread('bot-otto', LONG);
    server.fillThread('bot-juno', SHORT);
  });
  const openLong = () => openingTime(page, 'Otto', lastButOne(LONG));
  const openShort = () => openingTime(page, 'Juno', lastButOne(SHORT));
  await openShort();
  await openLong();
  const ratio = await medianRatio(ROUNDS, openLong, openShort);
  await close();
  await browser.close();
  const name = `from the tap to the text of a thread of ${LONG} messages, against one of ${SHORT}`;
  return [{ name, ratio, goal: 1.3 }];
}
