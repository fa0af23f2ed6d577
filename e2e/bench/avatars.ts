/*
 * Measures how much animated avatars cost, first in frame time against static ones, then in CPU
 * time against plain moving circles. The avatar page is bundled once and served to the browser by
 * intercepting requests, so no web server runs. All variants share that one page, and the URL hash
 * selects which one it shows. Within each kind, the frame rounds must end with the animated
 * variant, because the CPU measurement that follows relies on the page still showing it.
 */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { launchBrowser, PHONE } from '../src/browser';
import { cpuRatio } from '../src/measuring';

const APP = join(import.meta.dirname, '../../app');
const BUNDLE = join(APP, 'dist/avatars.js');
const PAGE = 'http://avatars.test/';
const ROUNDS = 7;
const FRAMES = 90;
const CPU_SECONDS = 10;
/** The same number of circles, which move with each frame: the minimum cost of such an animation. */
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

/** Bundles a page with many avatars, which no screen of the app has. */
function bundlePage() {
  // The entry path is relative to the app folder, which is why the command runs with that folder
  // as its working directory. The call blocks until the bundle is written and throws if the
  // command fails, but its output is discarded.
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

/**
 * Takes a hash such as mascots/static. Changing the hash does not reload the page, so the pause
 * gives the running script time to switch before frames are counted.
 */
async function showAvatars(page: Page, avatars: string) {
  await page.evaluate((hash) => {
    location.hash = hash;
  }, avatars);
  await page.waitForTimeout(400);
}

/** Average duration of a frame in milliseconds. */
async function frameTime(page: Page, avatars: string): Promise<number> {
  await showAvatars(page, avatars);
  // The first timestamp only marks the start, so 90 further frames give 90 full intervals. At 60
  // Hz they span about 1500 ms, or 16.7 ms per frame.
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
  // The route must exist before the page is opened, since nothing else answers for this host.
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
  for (const [kind, animation, goal] of [
    ['mascots', 'live', 2.2],
    ['shapes', 'running', 2.8],
  ] as const) {
    // Use the fastest round, since other load only adds to the time.
    let [still, animated] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
    for (let round = 0; round < ROUNDS; round += 1) {
      still = Math.min(still, await frameTime(page, `${kind}/static`));
      animated = Math.min(animated, await frameTime(page, `${kind}/${animation}`));
    }
    // The goal leaves no room for one lost frame: 91 intervals instead of 90 would already give a
    // ratio of 1.011.
    results.push({
      name: `frame time of 30 animated ${kind} vs. static ones (no dropped frames)`,
      ratio: animated / still,
      goal: 1.005,
    });
    results.push({
      name: `CPU time of 30 animated ${kind} vs. 30 moving circles`,
      ratio: await cpuRatio(browser, CPU_SECONDS, MOVING_CIRCLES),
      goal,
    });
  }
  await browser.close();
  return results;
}
