// npm run bench: measures performance as ratios between two variants, so that results are comparable
// across machines. Arguments select benchmarks by a part of their file name.
import { spawnSync } from 'node:child_process';
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { exportApp, exportBlankApp, findChromium, install, root } from './project.mjs';

install();
/**
 * A file must contain every argument somewhere in its full path. Without arguments, all benchmarks
 * run.
 */
const wanted = process.argv.slice(2);
const files = ['schema', 'client', 'app', 'e2e']
  .map((name) => join(root, name, 'bench'))
  .filter((folder) => existsSync(folder))
  .flatMap((folder) => readdirSync(folder).map((file) => join(folder, file)))
  .filter((file) => /\.tsx?$/.test(file) && wanted.every((part) => file.includes(part)));
const env = { ...process.env };
// The browser and both exports are prepared only when a selected benchmark needs them.
if (files.some((file) => file.includes('/e2e/')))
  Object.assign(env, {
    WEMBLIX_CHROMIUM: findChromium(),
    WEMBLIX_APP: exportApp('web'),
    WEMBLIX_BLANK_APP: exportBlankApp(),
  });

let missed = 0;
for (const file of files) {
  // The default export may itself be wrapped in a "default" member, so both forms are accepted.
  const script = `const { default: measure } = await import(${JSON.stringify(file)});
    console.log(JSON.stringify(await (measure.default ?? measure)()));`;
  const { stdout, status } = spawnSync('npx', ['tsx', '--input-type=module', '-e', script], {
    cwd: root,
    env,
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // A crashed benchmark counts as one miss, and the remaining ones still run.
  if (status !== 0) {
    missed += 1;
    continue;
  }
  // Only the last line is parsed, so a benchmark may print other output before its results.
  for (const { name, ratio, goal } of JSON.parse(stdout.trim().split('\n').at(-1))) {
    // Lower is better, and meeting the goal exactly passes: with a goal of 1.2, a ratio of 1.2 is
    // ok and 1.21 is over.
    if (ratio > goal) missed += 1;
    const verdict = ratio > goal ? 'OVER' : 'ok';
    console.log(
      `${ratio.toFixed(2).padStart(7)}  goal ${String(goal).padEnd(5)} ${verdict.padEnd(5)} ${name}`,
    );
  }
}
process.exit(missed ? 1 : 0);
