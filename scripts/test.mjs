// npm test: every test, those in the browser included. Arguments go to jest.
import { exportApp, findChromium, install, run } from './project.mjs';

install();
const args = process.argv.slice(2);
const env = { WEMBLIX_CHROMIUM: findChromium(), WEMBLIX_APP: exportApp('web') };
run('npx', ['jest', ...args], { env });
