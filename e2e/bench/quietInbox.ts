import { launchBrowser } from '../src/browser';
import { openSlowInbox, processorRatio } from '../src/measuring';

/** Mascots move for a while once they have come into view. */
const SETTLE_MS = 15_000;
/** Long enough for several of them to have their turn. */
const SECONDS = 60;

export default async function measure() {
  const browser = await launchBrowser();
  const { page, close } = await openSlowInbox(browser, () => {}, { slowdown: 1 });
  await page.waitForTimeout(SETTLE_MS);
  const ratio = await processorRatio(browser, SECONDS);
  await close();
  await browser.close();
  const name =
    'processor time of an inbox that nobody touches, against a square that moves 20 times a second';
  return [{ name, ratio, goal: 0.75 }];
}
