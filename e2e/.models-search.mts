/*
 * Compares two builds of the app by the time that typing in the model search takes. Each
 * measurement starts its own local server with a generated catalog, opens the screen in a slowed
 * page, types a fixed text and returns the median. The app folder comes from an environment
 * variable read at server start, so it has to be set before each measurement.
 */
import { startLocalServer } from '@wemblix/local-server';
import type { Browser, Page } from 'playwright-core';
import { launchBrowser } from '/work/main/e2e/src/browser';
import { keyTimes, lastTap, median, openSlowPage, painted } from '/work/main/e2e/src/measuring';
import { button, openInbox } from '/work/main/e2e/src/story';

const ROUNDS = 11;
const LONG = 500;
const SHORT = 20;
const TWO_FRAMES_MS = 2 * 16.7;
const PROVIDER = 'openrouter';

/** The models screen of an account with so many models, of which one far down is chosen. */
async function openModels(browser: Browser, count: number, slowdown?: number) {
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  const { models } = server.world;
  // The keys are copied first, since disconnecting may change the collection while it is being
  // iterated.
  for (const id of [...models.connections.keys()]) models.disconnect(id);
  // Taken before the catalog is replaced, because the generated models copy its other fields.
  const [sample] = models.catalog.filter(({ provider }) => provider === PROVIDER);
  models.catalog = Array.from({ length: count }, (_, index) => ({
    ...sample!,
    id: `model-${index + 1}`,
    label: `Model ${index + 1}`,
  }));
  // For 500 models this is number 350, far down in the list.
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
  const { page, server, chosen } = await openModels(browser, LONG, 6);
  await button(page, new RegExp(`^Model ${chosen}`)).click();
  const search = page.getByRole('textbox', { name: 'Search' });
  await search.click();
  // The result is ignored here; the call after the typing supplies the measured times.
  await keyTimes(page);
  // The field isn't cleared between the two words, so these are 16 presses of one growing text.
  for (const letter of 'model 12model 34') {
    await search.press(letter === ' ' ? 'Space' : letter);
    await page.waitForTimeout(50);
  }
  const times = await keyTimes(page);
  await page.context().close();
  await server.stop();
  return median(times);
}


const browser = await launchBrowser();
// The builds take turns, so a gradual change in the speed of the machine affects both. Runs are
// awaited one by one and never compete.
for (let i = 0; i < 2; i += 1) for (const app of ['models-old', 'models']) { process.env.WEMBLIX_APP = '/tmp/apps/' + app; console.log(app, await searchTime(browser)); }
await browser.close(); process.exit(0);
