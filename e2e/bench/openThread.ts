import { startLocalServer } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { lastTap, median, openSlowPage, painted } from '../src/measuring';
import { chat, openInbox } from '../src/story';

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
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  server.fillThread('bot-otto', LONG);
  server.fillThread('bot-juno', SHORT);
  const browser = await launchBrowser();
  const page = await openSlowPage(browser, server.address);
  await openInbox(page);
  await openingTime(page, 'Juno', lastButOne(SHORT));
  await openingTime(page, 'Otto', lastButOne(LONG));
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const short = await openingTime(page, 'Juno', lastButOne(SHORT));
    ratios.push((await openingTime(page, 'Otto', lastButOne(LONG))) / short);
  }
  await browser.close();
  await server.stop();
  const name = `from the tap to the text of a thread of ${LONG} messages, against one of ${SHORT}`;
  return [{ name, ratio: median(ratios), goal: 1.3 }];
}
