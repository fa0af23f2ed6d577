import { launchBrowser } from '../src/browser';
import { cpuRatio, openSlowInbox } from '../src/measuring';

/** Mascots are animated for a while after they appear. */
const SETTLE_MS = 15_000;
/** Long enough for several of their occasional animations. */
const SECONDS = 60;

export default async function measure() {
  const browser = await launchBrowser();
  const { page, close } = await openSlowInbox(browser, () => {}, { slowdown: 1 });
  await page.waitForTimeout(SETTLE_MS);
  const ratio = await cpuRatio(browser, SECONDS);
  await close();
  await browser.close();
  const name = 'CPU time of an idle inbox vs. a square that moves 20 times a second';
  return [{ name, ratio, goal: 1.2 }];
}
