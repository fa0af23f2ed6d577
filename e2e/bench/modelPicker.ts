import { startLocalServer } from '@wemblix/local-server';
import type { Browser, Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTimes, lastTap, median, openSlowPage, painted } from '../src/measuring';
import { button, openInbox } from '../src/story';

const ROUNDS = 11;
const LONG = 500;
const SHORT = 20;
const TWO_FRAMES_MS = 2 * 16.7;
const PROVIDER = 'openrouter';

/** The models screen of an account with so many models, of which one far down is chosen. */
async function openModels(browser: Browser, count: number, slowdown?: number) {
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  const { models } = server.world;
  for (const id of [...models.connections.keys()]) models.disconnect(id);
  const [sample] = models.catalog.filter(({ provider }) => provider === PROVIDER);
  models.catalog = Array.from({ length: count }, (_, index) => ({
    ...sample!,
    id: `model-${index + 1}`,
    label: `Model ${index + 1}`,
  }));
  const chosen = Math.round(count * 0.7);
  const modelId = `model-${chosen}`;
  models.connect({ provider: PROVIDER, modelId, apiKey: 'sk-sample-key', makeDefault: true });
  const page = await openSlowPage(browser, server.address, { slowdown });
  await openInbox(page);
  await page.goto(`${server.address}/models`);
  return { page, server, chosen };
}

/** Milliseconds from the tap to the list, with the chosen model in view. */
async function openingTime({ page, chosen }: { page: Page; chosen: number }): Promise<number> {
  const row = button(page, new RegExp(`^Model ${chosen}`));
  await row.waitFor();
  // The chosen one itself stands on the screen before, too.
  const shown = painted(page, `Model ${chosen - 1}`);
  await row.click();
  const time = (await shown) - (await lastTap(page));
  await page.goBack();
  return time;
}

async function searchTime(browser: Browser): Promise<number> {
  const { page, server, chosen } = await openModels(browser, LONG, 1);
  await button(page, new RegExp(`^Model ${chosen}`)).click();
  const search = page.getByRole('textbox', { name: 'Search' });
  await search.click();
  await keyTimes(page);
  for (const letter of 'model 12model 34') {
    await search.press(letter === ' ' ? 'Space' : letter);
    await page.waitForTimeout(50);
  }
  const times = await keyTimes(page);
  await page.context().close();
  await server.stop();
  return median(times);
}

export default async function measure() {
  const browser = await launchBrowser();
  const long = await openModels(browser, LONG);
  const short = await openModels(browser, SHORT);
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const shortTime = await openingTime(short);
    ratios.push((await openingTime(long)) / shortTime);
  }
  await Promise.all([long, short].map(({ server }) => server.stop()));
  const search = await searchTime(browser);
  await browser.close();
  return [
    {
      name: `from the tap to a list of ${LONG} models, the chosen one in view, against one of ${SHORT}`,
      ratio: median(ratios),
      goal: 1.3,
    },
    {
      name: `from a letter typed into the search of ${LONG} models to its paint, against two frames`,
      ratio: search / TWO_FRAMES_MS,
      goal: 1,
    },
  ];
}
