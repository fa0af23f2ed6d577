/*
 * Measures how the integrations screen copes with a large catalog: the time from the server's
 * response to the painted list, relative to a small catalog, and the CPU time per keystroke in its
 * search. The list is opened repeatedly from the account screen, to which each run returns. The
 * search runs in an app of its own, after the other two are closed.
 */
import type { Browser, Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTime, medianRatio, openSlowInbox, painted, TWO_FRAMES_MS } from '../src/measuring';
import { button } from '../src/story';

const ROUNDS = 11;
const MANY = { apps: 1000, plugins: 2000 };
/**
 * Keep both counts equal, since the name of the result prints one of them as the number of each.
 */
const FEW = { apps: 50, plugins: 50 };

/** Opens the account screen, which has the link to the integrations. */
async function openAccount(browser: Browser, { apps, plugins }: typeof MANY, slowdown?: number) {
  const app = await openSlowInbox(
    browser,
    (server) => {
      server.addApps(apps);
      server.addPlugins(plugins);
    },
    { slowdown },
  );
  await app.page.goto(`${app.server.address}/account`);
  await button(app.page, 'Integrations').waitFor();
  return app;
}

/**
 * Runs in the page and returns the end of the latest catalog response. Without a matching entry
 * the maximum is -Infinity, which would make the measured time infinite.
 */
const lastResponse = (page: Page) =>
  page.evaluate<number>(`Math.max(...performance.getEntriesByType('resource')
    .filter(({ name }) => name.endsWith('marketplace/catalog'))
    .map(({ responseEnd }) => responseEnd))`);

/** Milliseconds from the response with all plugins until they are painted. */
async function listTime({ page }: { page: Page }): Promise<number> {
  // Drops the entries of earlier runs, so that an old catalog response can't be taken for the
  // current one.
  await page.evaluate('performance.clearResourceTimings()');
  const shown = painted(page, 'Plugin 1');
  await button(page, 'Integrations').click();
  // The paint is awaited first, so the response has arrived by the time its entry is read.
  const time = (await shown) - (await lastResponse(page));
  await page.goBack();
  await button(page, 'Integrations').waitFor();
  return time;
}

async function searchTime(browser: Browser): Promise<number> {
  const { page, close } = await openAccount(browser, MANY, 1);
  await button(page, 'Integrations').click();
  await painted(page, 'Plugin 1');
  const search = page.getByRole('textbox', { name: 'Search apps' });
  await search.click();
  // The field is not cleared in between, so the query grows from "app 12" through "app 12p" to
  // "app 12plugin 3".
  const time = await keyTime(page, () =>
    search.pressSequentially('app 12plugin 3', { delay: 100 }),
  );
  await close();
  return time;
}

export default async function measure() {
  const browser = await launchBrowser();
  const many = await openAccount(browser, MANY);
  const few = await openAccount(browser, FEW);
  const ratio = await medianRatio(
    ROUNDS,
    () => listTime(many),
    () => listTime(few),
  );
  await Promise.all([many.close(), few.close()]);
  const search = await searchTime(browser);
  await browser.close();
  return [
    {
      name: `time from the response to the list of ${MANY.plugins} plugins and ${MANY.apps} apps vs. ${FEW.plugins} of each`,
      ratio,
      goal: 1.5,
    },
    {
      name: 'CPU time per keystroke in their search vs. two frames',
      ratio: search / TWO_FRAMES_MS,
      goal: 1,
    },
  ];
}
