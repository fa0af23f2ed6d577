// npm start: the local server and the app, with the address to open and the login to use.
import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { install, root, stop } from './project.mjs';

const SERVER_PORT = Number(process.env.SERVER_PORT ?? 4380);
const APP_PORT = Number(process.env.APP_PORT ?? 8081);

const isFree = (port) =>
  new Promise((resolve) => {
    const probe = createServer();
    probe.once('error', () => resolve(false));
    probe.listen(port, () => probe.close(() => resolve(true)));
  });

install();
for (const [port, setting] of [
  [SERVER_PORT, 'SERVER_PORT'],
  [APP_PORT, 'APP_PORT'],
])
  if (!(await isFree(port)))
    stop(`Port ${port} is taken: stop what listens there, or set ${setting} to another port.`);

const children = [];
const leave = () => {
  for (const child of children) child.kill();
  process.exit();
};
process.on('SIGINT', leave);
process.on('SIGTERM', leave);
const launch = (command, args, options) => {
  const child = spawn(command, args, { cwd: root, ...options });
  child.on('exit', leave);
  children.push(child);
  return child;
};

const server = launch('npx', ['tsx', 'localServer/src/main.ts', String(SERVER_PORT)], {
  stdio: ['ignore', 'pipe', 'inherit'],
});
const login = await new Promise((resolve) => {
  let output = '';
  server.stdout.on('data', (text) => {
    output += text;
    if (output.includes('Login')) resolve(output.trim());
  });
});

launch('npx', ['expo', 'start', '--port', String(APP_PORT)], {
  cwd: join(root, 'app'),
  stdio: ['ignore', 'ignore', 'inherit'],
  env: {
    ...process.env,
    CI: '1',
    EXPO_OFFLINE: '1',
    EXPO_NO_TELEMETRY: '1',
    EXPO_PUBLIC_DEFAULT_API: `http://127.0.0.1:${SERVER_PORT}`,
  },
});

// The first request bundles the app, so that the page opens at once afterwards.
console.log('Bundling the app…');
const address = `http://localhost:${APP_PORT}`;
for (;;) {
  await new Promise((resolve) => setTimeout(resolve, 500));
  const page = await fetch(address).catch(() => undefined);
  if (!page?.ok) continue;
  const [, script] = /<script src="([^"]+)"/.exec(await page.text()) ?? [];
  if (script) await (await fetch(new URL(script.replaceAll('&amp;', '&'), address))).text();
  break;
}
console.log(`\nApp      ${address}\n${login}\n`);
