import type { LocalServer } from '@wemblix/local-server';
import type { Browser, Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { connectModels } from '../src/largeWorld';
import {
  keyTime,
  lastTap,
  medianRatio,
  openSlowInbox,
  painted,
  TWO_FRAMES_MS,
} from '../src/measuring';
import { button } from '../src/story';

const ROUNDS = 11;
const LONG = 500;
const SHORT = 20;
const PROVIDER = 'openrouter';

/** Leaves one provider, with so many models, of which this one is in use. */
function fillCatalog(server: LocalServer, count: number, chosen: number) {
  const { models } = server.world;
  for (const id of [...models.connections.keys()]) models.disconnect(id);
  connectModels(server, 0, count);
  const modelId = `model-${chosen}`;
  models.connect({ provider: PROVIDER, modelId, apiKey: 'sk-sample-key', makeDefault: true });
}

/** The models screen of an account with so many models, of which one far down is chosen. */
async function openModels(browser: Browser, count: number, slowdown?: number) {
  const chosen = Math.round(count * 0.7);
  const opened = await openSlowInbox(browser, (server) => fillCatalog(server, count, chosen), {
    slowdown,
  });
  await opened.page.goto(`${opened.server.address}/models`);
  return { ...opened, chosen };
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
  const { page, close, chosen } = await openModels(browser, LONG, 1);
  await button(page, new RegExp(`^Model ${chosen}`)).click();
  const search = page.getByRole('textbox', { name: 'Search' });
  await search.click();
  const time = await keyTime(page, () =>
    search.pressSequentially('model 12model 34', { delay: 50 }),
  );
  await close();
  return time;
}

export default async function measure() {
  const browser = await launchBrowser();
  const long = await openModels(browser, LONG);
  const short = await openModels(browser, SHORT);
  const ratio = await medianRatio(
    ROUNDS,
    () => openingTime(long),
    () => openingTime(short),
  );
  await Promise.all([long.close(), short.close()]);
  const search = await searchTime(browser);
  await browser.close();
  return [
    {
      name: `from the tap to a list of ${LONG} models, the chosen one in view, against one of ${SHORT}`,
      ratio,
      goal: 1.3,
    },
    {
      name: `processor time of a letter in the search of ${LONG} models, against two frames`,
      ratio: search / TWO_FRAMES_MS,
      goal: 1,
    },
  ];
}
