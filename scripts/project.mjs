// Shared by the npm scripts of the root package. Runs on plain Node, before packages are installed.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));
const stampOf = (...parts) => {
  const hash = createHash('sha256');
  for (const part of parts) hash.update(part);
  return hash.digest('hex');
};
const read = (file) => (existsSync(file) ? readFileSync(file, 'utf8') : '');

export function stop(message) {
  console.error(`\n${message}\n`);
  process.exit(1);
}

export function run(command, args, { cwd = root, env = {} } = {}) {
  const { status, error } = spawnSync(command, args, {
    cwd,
    stdio: 'inherit',
    env: { ...process.env, ...env },
  });
  if (error || status !== 0) stop(`"${[command, ...args].join(' ')}" failed.`);
}

const lockFile = join(root, 'package-lock.json');
const patchScript = join(root, 'scripts/patchPackages.mjs');

const packagesOf = (file) => JSON.parse(read(file) || '{}').packages ?? {};

/** Compares the lock file with npm's own record. Packages for other platforms are missing there. */
function isInstalled() {
  const installed = packagesOf(join(root, 'node_modules/.package-lock.json'));
  return Object.entries(packagesOf(lockFile)).every(
    ([path, { version, optional }]) =>
      optional || !path.includes('node_modules/') || installed[path]?.version === version,
  );
}

/** Installs the packages of the lock file, unless they are installed, and applies the patches. */
export function install() {
  const { engines } = JSON.parse(read(join(root, 'package.json')));
  const required = engines.node.replace('>=', '');
  if (process.versions.node.localeCompare(required, 'en', { numeric: true }) < 0)
    stop(`Node ${required} or newer is required. The installed version is ${process.version}.`);
  if (!isInstalled()) {
    console.log('Installing packages, which takes a minute or two…');
    run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']);
  }
  // npm runs this script, too, unless the user has disabled scripts.
  run('node', [patchScript]);
}

// Tree shaking stays off: it would load every route with its imports at start-up.
const expoEnv = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', EXPO_NO_GIT_STATUS: '1' };

function sourceStamp() {
  const parts = [readFileSync(lockFile), process.env.EXPO_PUBLIC_DEFAULT_API ?? ''];
  for (const folder of ['patches', 'schema', 'i18n', 'client', 'app'])
    for (const entry of readdirSync(join(root, folder), { withFileTypes: true })) {
      if (['node_modules', 'dist', '.expo', 'android', 'ios'].includes(entry.name)) continue;
      const path = join(root, folder, entry.name);
      if (entry.isFile()) parts.push(path, readFileSync(path));
      else
        for (const file of readdirSync(path, { recursive: true, withFileTypes: true }))
          if (file.isFile() && !/\.test\.tsx?$/.test(file.name)) {
            const inner = join(file.parentPath ?? file.path, file.name);
            parts.push(inner, readFileSync(inner));
          }
    }
  return stampOf(...parts);
}

/**
 * Exports a release bundle for "web" or "android" if the source has changed. Returns its folder.
 */
export function exportApp(platform) {
  const folder = join(root, 'app/dist', platform);
  const mark = join(root, 'app/dist', `${platform}.stamp`);
  const stamp = sourceStamp();
  if (read(mark) !== stamp) {
    run('npx', ['expo', 'export', '-p', platform, '--output-dir', folder], {
      cwd: join(root, 'app'),
      env: expoEnv,
    });
    mkdirSync(join(root, 'app/dist'), { recursive: true });
    writeFileSync(mark, stamp);
  }
  return folder;
}

/** Exports an app with two empty screens, the baseline of the benchmarks. */
export function exportBlankApp() {
  const folder = join(root, 'app/dist/blankApp');
  if (!existsSync(join(folder, 'index.html')))
    run('npx', ['expo', 'export', '-p', 'web', '--output-dir', folder], {
      cwd: join(root, 'e2e/blankApp'),
      env: expoEnv,
    });
  return folder;
}

/** Finds a program by its setting or on PATH. As root on Debian, it is installed if missing. */
function findProgram({ title, setting, names, packages }) {
  const search = () =>
    process.env[setting] ??
    (process.env.PATH ?? '')
      .split(':')
      .flatMap((folder) => names.map((name) => join(folder, name)))
      .find((file) => existsSync(file));
  if (!search() && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log(`Installing ${title} for the tests…`);
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    for (const args of [
      ['update', '-qq'],
      ['install', '-y', '-qq', '--no-install-recommends', ...packages],
    ])
      spawnSync('apt-get', args, { stdio: 'inherit', env });
  }
  return search();
}

export const findChromium = () =>
  findProgram({
    title: 'Chromium',
    setting: 'WEMBLIX_CHROMIUM',
    names: ['chromium', 'chromium-browser', 'google-chrome'],
    packages: ['chromium', 'fonts-noto-color-emoji', 'fonts-noto-cjk'],
  }) ?? stop('The tests need Chromium: install it, or name it in WEMBLIX_CHROMIUM.');

/** Returns undefined without Java, so that only the test that needs it fails. */
export const findJava = () =>
  findProgram({
    title: 'Java',
    setting: 'WEMBLIX_JAVA',
    names: ['java'],
    packages: ['default-jre-headless'],
  });
