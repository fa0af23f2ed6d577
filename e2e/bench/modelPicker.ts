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

/** Replaces all providers with one that has `count` models, and selects one of them. */
function fillCatalog(server: LocalServer, count: number, selected: number) {
  const { models } = server.world;
  for (const id of [...models.connections.keys()]) models.disconnect(id);
  connectModels(server, 0, count);
  const modelId = `model-${selected}`;
  models.connect({ provider: PROVIDER, modelId, apiKey: 'sk-sample-key', makeDefault: true });
}

/** Opens the models screen with `count` models. The selected one is far down in the list. */
async function openModels(browser: Browser, count: number, slowdown?: number) {
  const selected = Math.round(count * 0.7);
  const app = await openSlowInbox(browser, (server) => fillCatalog(server, count, selected), {
    slowdown,
  });
  await app.page.goto(`${app.server.address}/models`);
  return { ...app, selected };
}

/** Milliseconds from the tap until the list is painted, scrolled to the selected model. */
async function openingTime({ page, selected }: { page: Page; selected: number }): Promise<number> {
  const row = button(page, new RegExp(`^Model ${selected}`));
  await row.waitFor();
  // The previous screen contains the name of the selected model, too.
  const shown = painted(page, `Model ${selected - 1}`);
  await row.click();
  const time = (await shown) - (await lastTap(page));
  await page.goBack();
  return time;
}

async function searchTime(browser: Browser): Promise<number> {
  const { page, close, selected } = await openModels(browser, LONG, 1);
  await button(page, new RegExp(`^Model ${selected}`)).click();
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
      name: `time from the tap to a list of ${LONG} vs. ${SHORT} models, scrolled to the selected one`,
      ratio,
      goal: 1.3,
    },
    {
      name: `CPU time per keystroke in the search of ${LONG} models vs. two frames`,
      ratio: search / TWO_FRAMES_MS,
      goal: 1,
    },
  ];
}
