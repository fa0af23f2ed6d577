import type { Locator, Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { connectModels, fillLargeWorld } from '../src/largeWorld';
import { cpuTimeOf, medianRatio, openSlowInbox, painted } from '../src/measuring';
import { button } from '../src/story';

const ROUNDS = 5;
/** Time for the previous screen to finish its work. */
const SETTLE_MS = 1000;

interface Screen {
  name: string;
  /** Path of the previous screen. */
  path: string;
  /** Finds the button that opens the screen. */
  opener: (page: Page) => Promise<Locator>;
  /** A text that is rendered together with the first rows. */
  text: string;
}

const SCREENS: Screen[] = [
  {
    name: '"New group chat"',
    path: '/',
    async opener(page) {
      await button(page, 'Create').click();
      return page.getByRole('menuitem', { name: 'New group chat' });
    },
    text: 'To:',
  },
  {
    name: 'the files',
    path: '/bot-profile?botId=bot-otto',
    opener: async (page) => button(page, /^Artifacts/),
    text: 'All bots',
  },
  {
    name: 'the vault',
    path: '/account',
    opener: async (page) => button(page, /^Vault/),
    text: 'New item',
  },
  {
    name: 'the model of a bot',
    path: '/bot-settings?botId=bot-otto',
    opener: async (page) => button(page, 'Advanced'),
    text: 'Space default',
  },
  {
    name: 'the list of models',
    path: '/bot-settings?botId=bot-otto&focus=model',
    opener: async (page) => button(page, 'Model'),
    text: 'Model 2',
  },
];

type App = Awaited<ReturnType<typeof openSlowInbox>>;

/** CPU time from the start of the app until the inbox is painted, in milliseconds. */
const startTime = ({ page }: App) =>
  cpuTimeOf(page, async () => {
    await page.reload({ waitUntil: 'commit' });
    await painted(page, 'Ada & friends');
  });

/** CPU time from the tap until the screen is painted, in milliseconds. */
async function openingTime({ server, page }: App, { path, opener, text }: Screen) {
  await page.goto(server.address + path);
  const target = await opener(page);
  await target.waitFor();
  await page.waitForTimeout(SETTLE_MS);
  await target.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await target.boundingBox())!;
  return cpuTimeOf(page, async () => {
    const shown = painted(page, text);
    // Locating the button would add to the time, especially on a large page.
    await page.mouse.click(x + width / 2, y + height / 2);
    await shown;
  });
}

export default async function measure() {
  const browser = await launchBrowser();
  const large = await openSlowInbox(browser, fillLargeWorld, { slowdown: 1 });
  const small = await openSlowInbox(browser, (server) => connectModels(server, 1, 20), {
    slowdown: 1,
  });
  const results: { name: string; ratio: number; goal: number }[] = [];
  const compare = async (name: string, time: (app: App) => Promise<number>) => {
    const ratio = await medianRatio(
      ROUNDS,
      () => time(large),
      () => time(small),
    );
    results.push({
      name: `CPU time to open ${name} with a large vs. a small amount of data`,
      ratio,
      goal: 2,
    });
  };
  await compare('the inbox', startTime);
  for (const screen of SCREENS) await compare(screen.name, (app) => openingTime(app, screen));
  await Promise.all([large.close(), small.close()]);
  await browser.close();
  return results;
}
