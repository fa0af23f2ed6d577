// npm test: runs all tests, including those in the browser. Arguments are passed to jest.
import { spawnSync } from 'node:child_process';

import { exportApp, findChromium, findJava, install, root, run } from './project.mjs';

install();
const args = process.argv.slice(2);
const { stdout } = spawnSync('npx', ['jest', '--listTests', ...args], {
  cwd: root,
  encoding: 'utf8',
});
const chosen = stdout.split('\n').filter(Boolean);
const inBrowser = chosen.filter((file) => file.includes('/e2e/src/'));

if (inBrowser.length < chosen.length || chosen.length === 0)
  run('npx', ['jest', ...args, '--ignoreProjects', 'e2e']);
// Browser tests run separately with fewer workers, since each file starts a browser and a server.
if (inBrowser.length > 0)
  run('npx', ['jest', ...args, '--maxWorkers=50%', '--selectProjects', 'e2e'], {
    env: {
      WEMBLIX_CHROMIUM: findChromium(),
      ...(inBrowser.some((file) => file.includes('androidNetwork')) && {
        WEMBLIX_JAVA: findJava(),
      }),
      WEMBLIX_APP: exportApp('web'),
    },
  });
