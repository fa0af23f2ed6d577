import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { launchBrowser, PHONE } from '../src/browser';
import { processorRatio } from '../src/measuring';

const APP = join(import.meta.dirname, '../../app');
const BUNDLE = join(APP, 'dist/avatars.js');
const PAGE = 'http://avatars.test/';
const ROUNDS = 7;
const FRAMES = 90;
const SLOWDOWN = 4;
const PROCESSOR_SECONDS = 10;

/** No screen of the app shows so many avatars: they get a page of their own, bundled for release. */
function bundlePage() {
  const entry = 'src/avatars/testing/avatarPage.tsx';
  const options = ['--platform', 'web', '--dev', 'false', '--minify', 'true'];
  execFileSync(
    'npx',
    ['expo', 'export:embed', ...options, '--entry-file', entry, '--bundle-output', BUNDLE],
    {
      cwd: APP,
      stdio: 'ignore',
      env: {
        ...process.env,
        EXPO_OFFLINE: '1',
        EXPO_NO_TELEMETRY: '1',
        EXPO_UNSTABLE_METRO_OPTIMIZE_GRAPH: '1',
        EXPO_UNSTABLE_TREE_SHAKING: '1',
      },
    },
  );
}

async function show(page: Page, shown: string) {
  await page.evaluate((avatars) => {
    location.hash = avatars;
  }, shown);
  await page.waitForTimeout(400);
}

/** Milliseconds from one frame to the next, on average. */
async function frameTime(page: Page, shown: string): Promise<number> {
  await show(page, shown);
  return page.evaluate(async (frames) => {
    const first = await new Promise<number>(requestAnimationFrame);
    let last = first;
    for (let frame = 0; frame < frames; frame += 1) {
      last = await new Promise<number>(requestAnimationFrame);
    }
    return (last - first) / frames;
  }, FRAMES);
}

export default async function measure() {
  bundlePage();
  const browser = await launchBrowser();
  const context = await browser.newContext(PHONE);
  const page = await context.newPage();
  await page.route(`${PAGE}**`, (route) =>
    route.request().url().endsWith('.js')
      ? route.fulfill({ path: BUNDLE, contentType: 'text/javascript' })
      : route.fulfill({
          body: '<!doctype html><div id="root"></div><script src="/avatars.js"></script>',
          contentType: 'text/html',
        }),
  );
  await page.goto(PAGE);
  await page.waitForSelector('svg');
  const session = await context.newCDPSession(page);

  const results: { name: string; ratio: number; goal: number }[] = [];
  for (const [kind, moving] of [
    ['mascots', 'live'],
    ['shapes', 'running'],
  ]) {
    for (const rate of [1, SLOWDOWN]) {
      await session.send('Emulation.setCPUThrottlingRate', { rate });
      // Whatever else the machine does can only add to a round: the best one tells what it costs.
      let [still, alive] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
      for (let round = 0; round < ROUNDS; round += 1) {
        still = Math.min(still, await frameTime(page, `${kind}/static`));
        alive = Math.min(alive, await frameTime(page, `${kind}/${moving}`));
      }
      results.push({
        name: `frames of 30 moving ${kind} against still ones, ${
          rate === 1 ? 'none dropped' : `processor slowed ${rate} times`
        }`,
        ratio: alive / still,
        goal: rate === 1 ? 1.005 : 2,
      });
    }
  }
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  for (const [kind, moving, goal] of [
    ['mascots', 'live', 3.5],
    ['shapes', 'running', 4],
  ] as const) {
    await show(page, `${kind}/${moving}`);
    results.push({
      name: `processor time of 30 moving ${kind}, against a square that moves 20 times a second`,
      ratio: await processorRatio(browser, PROCESSOR_SECONDS),
      goal,
    });
  }
  await browser.close();
  return results;
}
