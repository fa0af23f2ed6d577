/*
 * Measures the time from a tap to the next paint for a chain of taps, each relative to a similar
 * tap in a nearly empty app. Both apps go through the chain side by side, and every tap starts on
 * the screen that the previous one left. Times are collected per tap over all rounds, and the
 * ratio is formed from the two medians.
 */
import { startLocalServer } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { median, openSlowInbox, openSlowPage, tapTime } from '../src/measuring';
import { button, chat, goBack } from '../src/story';

const ROUNDS = 7;
const SETTLE_MS = 1000;

type Tap = [name: string, tap: (page: Page) => Promise<void>];

/** Taps in this order, with a pause after each. */
const TAPS: Tap[] = [
  ['a chat for the first time since the start', (page) => chat(page, 'Otto').click()],
  ['the back button', goBack],
  ['a chat again', (page) => chat(page, 'Otto').click()],
  ['the back button again', goBack],
  ['the account button', (page) => button(page, 'Account').click()],
  ['a settings row', (page) => button(page, 'Integrations').click()],
];

/** The same taps in an app with two nearly empty screens, as a baseline. */
const openNext = (page: Page) => page.getByRole('link', { name: 'Next' }).click();
/**
 * Back taps are recognized by identity, so an entry must be goBack itself and not a function that
 * calls it. The result is next, back, next, back, next, next.
 */
const BLANK_TAPS = TAPS.map(([, tap]) => (tap === goBack ? goBack : openNext));

export default async function measure() {
  const browser = await launchBrowser();
  const blankServer = await startLocalServer({ appFolder: process.env.WEMBLIX_BLANK_APP });
  const blank = await openSlowPage(browser, blankServer.address);
  const { server, page, close } = await openSlowInbox(browser, () => {});
  // Creates a separate array for each tap, at the same index as in TAPS.
  const times = TAPS.map((): number[] => []);
  const blankTimes = TAPS.map((): number[] => []);
  for (let round = 0; round < ROUNDS; round += 1) {
    // Loading the app again in each round makes its first chat tap really the first since the
    // start.
    await page.goto(server.address);
    await chat(page, 'Otto').waitFor();
    await blank.goto(blankServer.address);
    for (const [index, [, tap]] of TAPS.entries()) {
      // The last two taps both open a screen, but the blank app has only one to open.
      if (index === TAPS.length - 1) await goBack(blank);
      // One pause serves both apps, including the extra step back in the blank one, which is not
      // timed.
      await page.waitForTimeout(SETTLE_MS);
      blankTimes[index]!.push(await tapTime(blank, () => BLANK_TAPS[index]!(blank)));
      times[index]!.push(await tapTime(page, () => tap(page)));
    }
  }
  await close();
  await browser.close();
  await blankServer.stop();
  return TAPS.map(([name], index) => ({
    name: `time from a tap on ${name} to the next paint vs. a blank app`,
    ratio: median(times[index]!) / median(blankTimes[index]!),
    goal: 4,
  }));
}
