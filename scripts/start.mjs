// npm start: the local server and the app, with the address to open and the login to use.
import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { install, root, stop } from './project.mjs';

const SERVER_PORT = Number(process.env.SERVER_PORT ?? 4380);
const APP_PORT = Number(process.env.APP_PORT ?? 8081);
const TELL_MS = 10_000;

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
/** Each child leads a group of its own, so that what it has started ends with it. */
const hasGroups = process.platform !== 'win32';
function leave(code) {
  for (const { pid } of children.splice(0))
    try {
      process.kill(hasGroups ? -pid : pid);
    } catch {
      // It has ended already.
    }
  process.exit(code);
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => leave(0));

function launch(name, command, args, options) {
  const child = spawn(command, args, { cwd: root, detached: hasGroups, ...options });
  children.push(child);
  child.on('error', (error) => {
    console.error(`${name} could not be started: ${error.message}`);
    leave(1);
  });
  child.on('exit', (code) => {
    console.error(`${name} has ended (${code ?? 'by a signal'}).`);
    leave(code || 1);
  });
  return child;
}

/** Says what is being done, and again while it takes long. */
async function during(what, work) {
  const start = Date.now();
  console.log(`${what}…`);
  const seconds = () => Math.round((Date.now() - start) / 1000);
  const timer = setInterval(() => console.log(`  … ${seconds()} s`), TELL_MS);
  return work.finally(() => clearInterval(timer));
}

const server = launch(
  'The local server',
  'npx',
  ['tsx', 'localServer/src/main.ts', String(SERVER_PORT)],
  { stdio: ['ignore', 'pipe', 'inherit'] },
);
const login = await during(
  'Starting the local server',
  new Promise((resolve) => {
    let output = '';
    server.stdout.on('data', function collect(text) {
      output += text;
      if (!output.includes('Login')) return;
      server.stdout.off('data', collect);
      resolve(output.trim());
    });
  }),
);
// From now on it tells the codes that it would have mailed.
server.stdout.pipe(process.stdout);

launch('The bundler', 'npx', ['expo', 'start', '--localhost', '--port', String(APP_PORT)], {
  cwd: join(root, 'app'),
  stdio: ['ignore', 'ignore', 'inherit'],
  env: {
    ...process.env,
    EXPO_OFFLINE: '1',
    EXPO_NO_TELEMETRY: '1',
    EXPO_PUBLIC_DEFAULT_API: `http://127.0.0.1:${SERVER_PORT}`,
    EXPO_PUBLIC_STREAM_REPLIES: 'on',
  },
});

/** The first request bundles the app, so that the page opens at once afterwards. */
async function bundle(address) {
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, 500));
    const page = await fetch(address).catch(() => undefined);
    if (!page?.ok) continue;
    const [, script] = /<script src="([^"]+)"/.exec(await page.text()) ?? [];
    if (!script) return;
    const bundled = await fetch(new URL(script.replaceAll('&amp;', '&'), address));
    const text = await bundled.text();
    if (!bundled.ok) console.error(`The app could not be bundled:\n${text.slice(0, 2000)}`);
    return;
  }
}
const address = `http://localhost:${APP_PORT}`;
await during('Bundling the app, which takes a minute the first time', bundle(address));
console.log(`\nApp      ${address}\n${login}\n`);
