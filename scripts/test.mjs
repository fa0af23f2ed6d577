// npm test: every test, those in the browser included. Arguments go to jest.
import { spawnSync } from 'node:child_process';

import { exportApp, findChromium, install, root, run } from './project.mjs';

install();
const args = process.argv.slice(2);
const chosen = spawnSync('npx', ['jest', '--listTests', ...args], { cwd: root, encoding: 'utf8' });
const env = /[\\/]e2e[\\/]src[\\/]/.test(chosen.stdout)
  ? { WEMBLIX_CHROMIUM: findChromium(), WEMBLIX_APP: exportApp('web') }
  : {};
run('npx', ['jest', ...args], { env });
