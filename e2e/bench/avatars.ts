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
const PROCESSOR_SECONDS = 10;
/** As many circles, which move with each frame: what the browser itself takes for this. */
const MOVING_CIRCLES = `
  <body style="display: flex; flex-wrap: wrap; gap: 4px">
  <script>
    document.body.innerHTML = '<svg width="62" height="62"><circle cx="20" cy="31" r="20"/></svg>'.repeat(30);
    const circles = document.querySelectorAll('circle');
    let moves = 0;
    (function move() {
      moves += 1;
      for (const circle of circles) circle.setAttribute('transform', 'translate(' + (moves % 20) + ')');
      requestAnimationFrame(move);
    })();
  </script>`;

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

  const results: { name: string; ratio: number; goal: number }[] = [];
  for (const [kind, moving, goal] of [
    ['mascots', 'live', 2.2],
    ['shapes', 'running', 2.8],
  ] as const) {
    // Whatever else the machine does can only add to a round: the best one tells what it costs.
    let [still, alive] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
    for (let round = 0; round < ROUNDS; round += 1) {
      still = Math.min(still, await frameTime(page, `${kind}/static`));
      alive = Math.min(alive, await frameTime(page, `${kind}/${moving}`));
    }
    results.push({
      name: `frames of 30 moving ${kind} against still ones, none dropped`,
      ratio: alive / still,
      goal: 1.005,
    });
    results.push({
      name: `processor time of 30 moving ${kind}, against as many circles`,
      ratio: await processorRatio(browser, PROCESSOR_SECONDS, MOVING_CIRCLES),
      goal,
    });
  }
  await browser.close();
  return results;
}
