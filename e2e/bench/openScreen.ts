import { startLocalServer } from '@wemblix/local-server';
import type { Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { median, openSlowInbox, openSlowPage, tapTime } from '../src/measuring';
import { button, chat, goBack } from '../src/story';

const ROUNDS = 7;
const SETTLE_MS = 1000;

type Tap = [name: string, tap: (page: Page) => Promise<void>];

/** What somebody taps in turn, each once the screen before has come to rest. */
const TAPS: Tap[] = [
  ['a chat, the first time since the start', (page) => chat(page, 'Otto').click()],
  ['the way back to the inbox', goBack],
  ['a chat, once more', (page) => chat(page, 'Otto').click()],
  ['the way back to the inbox, once more', goBack],
  ['the account', (page) => button(page, 'Account').click()],
  ['a screen of the settings', (page) => button(page, 'Integrations').click()],
];

/** The same between two screens with a word on each: less than this no screen takes. */
const openNext = (page: Page) => page.getByRole('link', { name: 'Next' }).click();
const BLANK_TAPS = TAPS.map(([, tap]) => (tap === goBack ? goBack : openNext));

export default async function measure() {
  const browser = await launchBrowser();
  const blankServer = await startLocalServer({ appFolder: process.env.WEMBLIX_BLANK_APP });
  const blank = await openSlowPage(browser, blankServer.address);
  const { server, page, close } = await openSlowInbox(browser, () => {});
  const times = TAPS.map((): number[] => []);
  const blankTimes = TAPS.map((): number[] => []);
  for (let round = 0; round < ROUNDS; round += 1) {
    await page.goto(server.address);
    await chat(page, 'Otto').waitFor();
    await blank.goto(blankServer.address);
    for (const [at, [, tap]] of TAPS.entries()) {
      // From the account one goes on, and not back.
      if (at === TAPS.length - 1) await goBack(blank);
      await page.waitForTimeout(SETTLE_MS);
      blankTimes[at]!.push(await tapTime(blank, () => BLANK_TAPS[at]!(blank)));
      times[at]!.push(await tapTime(page, () => tap(page)));
    }
  }
  await close();
  await browser.close();
  await blankServer.stop();
  return TAPS.map(([name], at) => ({
    name: `from a tap on ${name}, to the next paint, against an app of two blank screens`,
    ratio: median(times[at]!) / median(blankTimes[at]!),
    goal: 4,
  }));
}
