import { startLocalServer } from '@wemblix/local-server';
import type { Browser, Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { keyTimes, median, openSlowPage, painted } from '../src/measuring';
import { button, openInbox } from '../src/story';

const ROUNDS = 11;
const MANY = { apps: 1000, plugins: 2000 };
const FEW = { apps: 50, plugins: 50 };
const TWO_FRAMES_MS = 2 * 16.7;

/** The account screen, from which the integrations open. */
async function openAccount(browser: Browser, { apps, plugins }: typeof MANY, slowdown?: number) {
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP });
  server.addApps(apps);
  server.addPlugins(plugins);
  const page = await openSlowPage(browser, server.address, { slowdown });
  await openInbox(page);
  await page.goto(`${server.address}/account`);
  await button(page, 'Integrations').waitFor();
  return { page, server };
}

const lastAnswer = (page: Page) =>
  page.evaluate<number>(`Math.max(...performance.getEntriesByType('resource')
    .filter(({ name }) => name.endsWith('marketplace/catalog'))
    .map(({ responseEnd }) => responseEnd))`);

/** Milliseconds from the answer with all plugins to their paint. */
async function listTime({ page }: { page: Page }): Promise<number> {
  await page.evaluate('performance.clearResourceTimings()');
  const shown = painted(page, 'Plugin 1');
  await button(page, 'Integrations').click();
  const time = (await shown) - (await lastAnswer(page));
  await page.goBack();
  await button(page, 'Integrations').waitFor();
  return time;
}

async function searchTime(browser: Browser): Promise<number> {
  const { page, server } = await openAccount(browser, MANY, 1);
  await button(page, 'Integrations').click();
  await painted(page, 'Plugin 1');
  const search = page.getByRole('textbox', { name: 'Search apps' });
  await search.click();
  await keyTimes(page);
  for (const letter of 'app 12plugin 3') {
    await search.press(letter === ' ' ? 'Space' : letter);
    await page.waitForTimeout(100);
  }
  const times = await keyTimes(page);
  await page.context().close();
  await server.stop();
  return median(times);
}

export default async function measure() {
  const browser = await launchBrowser();
  const many = await openAccount(browser, MANY);
  const few = await openAccount(browser, FEW);
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const fewTime = await listTime(few);
    ratios.push((await listTime(many)) / fewTime);
  }
  await Promise.all([many, few].map(({ server }) => server.stop()));
  const search = await searchTime(browser);
  await browser.close();
  return [
    {
      name: `from the answer to the list of ${MANY.plugins} plugins beside ${MANY.apps} apps, against ${FEW.plugins} of each`,
      ratio: median(ratios),
      goal: 1.5,
    },
    {
      name: 'from a letter typed into their search to its paint, against two frames',
      ratio: search / TWO_FRAMES_MS,
      goal: 1,
    },
  ];
}
