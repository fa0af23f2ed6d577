import { setTimeout } from 'node:timers/promises';
import { type LocalServer, type LocalServerOptions, startLocalServer } from '@wemblix/local-server';
import type { Browser, Page } from 'playwright-core';
import { launchBrowser, PHONE } from './browser';
import { openInbox } from './story';

/** The value that this share of all values does not exceed. */
const quantile = (values: number[], share: number) =>
  values.toSorted((a, b) => a - b)[Math.ceil(share * values.length) - 1] ?? 0;
export const median = (values: number[]) => quantile(values, 0.5);

/** How many times the baseline it takes. The two take turns: what else the machine does slows both. */
export async function medianRatio(
  rounds: number,
  measured: (round: number) => Promise<number>,
  baseline: (round: number) => Promise<number>,
): Promise<number> {
  const ratios: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    const baselineTime = await baseline(round);
    ratios.push((await measured(round)) / baselineTime);
  }
  return median(ratios);
}

export const TWO_FRAMES_MS = 2 * 16.7;

/** How much slower than this machine a plain phone is. */
export const PHONE_SLOWDOWN = 4;

interface SlowPageOptions {
  slowdown?: number;
  /** The preferences that the device already remembers, under the names of their records. */
  choices?: Record<string, string>;
}

/** The app with the processor of a phone. */
export async function openSlowPage(
  browser: Browser,
  address: string,
  { slowdown = PHONE_SLOWDOWN, choices = {} }: SlowPageOptions = {},
): Promise<Page> {
  const localStorage = Object.entries(choices).map(([name, value]) => ({ name, value }));
  const context = await browser.newContext({
    ...PHONE,
    storageState: { cookies: [], origins: [{ origin: address, localStorage }] },
  });
  const page = await context.newPage();
  await page.addInitScript(STOPWATCH);
  await slowDown(page, slowdown);
  await page.goto(address);
  return page;
}

export async function slowDown(page: Page, rate = PHONE_SLOWDOWN): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate });
}

const BARE_PAGE = 'http://bare.test/';

/** A page with nothing but this on it: it shows what the browser itself takes. */
export async function openBarePage(
  browser: Browser,
  body: string,
  slowdown = PHONE_SLOWDOWN,
): Promise<Page> {
  const context = await browser.newContext(PHONE);
  await context.route(BARE_PAGE, (route) =>
    route.fulfill({ body: `<!doctype html>${body}`, contentType: 'text/html' }),
  );
  const page = await context.newPage();
  await page.addInitScript(STOPWATCH);
  await slowDown(page, slowdown);
  await page.goto(BARE_PAGE);
  return page;
}

/** The app on such a phone, for somebody signed in to a server of their own. `fill` gives it its records. */
export async function openSlowInbox(
  browser: Browser,
  fill: (server: LocalServer) => void,
  { slowdown, choices, ...options }: SlowPageOptions & LocalServerOptions = {},
) {
  const server = await startLocalServer({ appFolder: process.env.WEMBLIX_APP, ...options });
  fill(server);
  const page = await openSlowPage(browser, server.address, { slowdown, choices });
  await openInbox(page);
  const close = async () => {
    await page.context().close();
    await server.stop();
  };
  return { server, page, close };
}

/**
 * What the page measures by itself. A text, since whatever compiles this file would add calls to it that
 * the page does not know. Times are milliseconds since the page was asked for.
 */
const STOPWATCH = `
  const endOfFrame = () => new Promise((done) => setTimeout(() => done(performance.now())));
  const nextPaint = () => new Promise(requestAnimationFrame).then(endOfFrame);
  const isShown = (text) => [...document.querySelectorAll('[dir=auto]')]
    .some((part) => part.textContent.includes(text) && part.checkVisibility());
  globalThis.painted = async (text) => {
    do await new Promise(requestAnimationFrame); while (!isShown(text));
    return endOfFrame();
  };
  addEventListener('click', ({ timeStamp }) => { globalThis.lastTap = timeStamp; }, true);
  globalThis.answers = { keydown: [], click: [] };
  for (const name of Object.keys(answers))
    addEventListener(name, async ({ timeStamp }) => {
      answers[name].push(await nextPaint() - timeStamp);
    }, true);
`;

/** When the page has painted the text. */
export const painted = (page: Page, text: string) =>
  page.evaluate<number>(`painted(${JSON.stringify(text)})`);

/** When the page was last tapped. */
export const lastTap = (page: Page) => page.evaluate<number>('lastTap');

/** Milliseconds from each key press or click of an action to the next paint. */
async function answerTimes(
  page: Page,
  event: 'keydown' | 'click',
  act: () => Promise<void>,
): Promise<number[]> {
  await page.evaluate(`answers.${event} = []`);
  await act();
  await page.waitForFunction(`answers.${event}.length > 0`);
  return page.evaluate<number[]>(`answers.${event}`);
}

/** Milliseconds from a key press to its paint, for the keys that `type` presses. */
export const keyTime = async (page: Page, type: () => Promise<void>): Promise<number> =>
  median(await answerTimes(page, 'keydown', type));

/** Milliseconds from a tap to the next paint. */
export const tapTime = async (page: Page, tap: () => Promise<void>): Promise<number> =>
  median(await answerTimes(page, 'click', tap));

const MOVING_SQUARE = `
  <div style="width: 20px; height: 20px; background: red"></div>
  <script>
    let moves = 0;
    setInterval(() => {
      document.querySelector('div').style.translate = (moves++ % 100) + 'px';
    }, 50);
  </script>`;

/** Seconds that all processes of a browser have taken from the processor. */
async function processorTime(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  await session.detach();
  return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0);
}

/**
 * How many times the processor time a browser takes as one that shows nothing but a small square that
 * moves 20 times a second. Both are measured at once: what else the machine does slows both.
 */
export async function processorRatio(browser: Browser, seconds: number): Promise<number> {
  const baseline = await launchBrowser();
  await openBarePage(baseline, MOVING_SQUARE, 1);
  const read = () => Promise.all([browser, baseline].map(processorTime));
  const before = await read();
  await setTimeout(seconds * 1000);
  const after = await read();
  await baseline.close();
  const [taken, takenBySquare] = after.map((time, at) => time - before[at]!);
  return taken! / takenBySquare!;
}

/** So few that a reply which streams in meanwhile does not end before. */
const KEYS_A_TURN = 10;
const KEY_PAUSE_MS = 30;

/**
 * How many times as long a slow letter takes on one page as on the other, up to its paint: of 100
 * letters, five may be slower. They go to both in turn, as the machine slows both.
 */
export async function slowKeyRatio(
  page: Page,
  baseline: Page,
  beforeTurn: () => Promise<void> = async () => {},
): Promise<number> {
  const times: number[] = [];
  const baselineTimes: number[] = [];
  while (times.length < 100) {
    await beforeTurn();
    const onPage = await answerTimes(page, 'keydown', async () => {
      const onBaseline = await answerTimes(baseline, 'keydown', async () => {
        for (let key = 0; key < KEYS_A_TURN; key += 1) {
          // Not by the field: looking for it would keep the page busy.
          await page.keyboard.press('a');
          await baseline.keyboard.press('a');
          await page.waitForTimeout(KEY_PAUSE_MS);
        }
      });
      baselineTimes.push(...onBaseline);
    });
    times.push(...onPage);
  }
  return quantile(times, 0.95) / quantile(baselineTimes, 0.95);
}
