import type { Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { median, openBarePage, openSlowInbox, tapTime } from '../src/measuring';
import { button, chat } from '../src/story';

const ROUNDS = 5;
const SETTLE_MS = 1000;

const BUTTON = '<button onclick="this.textContent += 1">0</button>';

const goBack = (page: Page) => page.getByRole('link', { name: /back$/ }).click();

/** What somebody taps in turn, each once the screen before has come to rest. */
const TAPS: [name: string, tap: (page: Page) => Promise<void>][] = [
  ['a chat, the first time since the start', (page) => chat(page, 'Otto').click()],
  ['the way back to the inbox', goBack],
  ['a chat, once more', (page) => chat(page, 'Otto').click()],
  ['the way back to the inbox, once more', goBack],
  ['the account', (page) => button(page, 'Account').click()],
  ['a screen of the settings', (page) => button(page, 'Integrations').click()],
];

export default async function measure() {
  const browser = await launchBrowser();
  const bare = await openBarePage(browser, BUTTON);
  const { server, page, close } = await openSlowInbox(browser, () => {});
  const times = TAPS.map((): number[] => []);
  const baseline: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await page.goto(server.address);
    await chat(page, 'Otto').waitFor();
    for (const [at, [, tap]] of TAPS.entries()) {
      await page.waitForTimeout(SETTLE_MS);
      baseline.push(await tapTime(bare, () => bare.getByRole('button').click()));
      times[at]!.push(await tapTime(page, () => tap(page)));
    }
  }
  await close();
  await browser.close();
  return TAPS.map(([name], at) => ({
    name: `from a tap on ${name}, to the next paint, against a tap on a bare page`,
    ratio: median(times[at]!) / median(baseline),
    goal: 3,
  }));
}
