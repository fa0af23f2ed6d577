import type { Locator, Page } from 'playwright-core';
import { launchBrowser } from '../src/browser';
import { connectModels, fillLargeWorld } from '../src/largeWorld';
import { medianRatio, openSlowInbox, painted, processorTimeOf } from '../src/measuring';
import { button } from '../src/story';

const ROUNDS = 5;
/** The page before must have finished its work. */
const SETTLE_MS = 1000;

interface Screen {
  name: string;
  /** The page from which it is opened. */
  path: string;
  /** Finds what opens it. */
  opener: (page: Page) => Promise<Locator>;
  /** Renders together with the first rows. */
  text: string;
}

const SCREENS: Screen[] = [
  {
    name: '"New group" shows',
    path: '/',
    async opener(page) {
      await button(page, 'Create').click();
      return page.getByRole('menuitem', { name: 'New group chat' });
    },
    text: 'To:',
  },
  {
    name: 'the files show',
    path: '/bot-profile?botId=bot-otto',
    opener: async (page) => button(page, /^Artifacts/),
    text: 'All bots',
  },
  {
    name: 'the vault shows',
    path: '/account',
    opener: async (page) => button(page, /^Vault/),
    text: 'New item',
  },
  {
    name: 'the "Model" of a bot shows',
    path: '/bot-settings?botId=bot-otto',
    opener: async (page) => button(page, 'Advanced'),
    text: 'Space default',
  },
  {
    name: 'the list of models shows',
    path: '/bot-settings?botId=bot-otto&focus=model',
    opener: async (page) => button(page, 'Model'),
    text: 'Model 2',
  },
];

type App = Awaited<ReturnType<typeof openSlowInbox>>;

/** Milliseconds of processor time from the start of the app to its inbox. */
const startingTime = ({ page }: App) =>
  processorTimeOf(page, async () => {
    await page.reload({ waitUntil: 'commit' });
    await painted(page, 'Ada & friends');
  });

/** Milliseconds of processor time from the tap to the text. */
async function openingTime({ server, page }: App, { path, opener, text }: Screen) {
  await page.goto(server.address + path);
  const target = await opener(page);
  await target.waitFor();
  await page.waitForTimeout(SETTLE_MS);
  await target.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await target.boundingBox())!;
  return processorTimeOf(page, async () => {
    const shown = painted(page, text);
    // A locator would search the page first, which takes longer on a large one.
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
      name: `processor time until ${name} with the data of years, against little`,
      ratio,
      goal: 2,
    });
  };
  await compare('the inbox shows', startingTime);
  for (const screen of SCREENS) await compare(screen.name, (app) => openingTime(app, screen));
  await Promise.all([large.close(), small.close()]);
  await browser.close();
  return results;
}
