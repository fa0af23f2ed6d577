// npm start: starts the local server and the app, and prints the address and the login.
import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { install, root, stop } from './project.mjs';

const SERVER_PORT = Number(process.env.SERVER_PORT ?? 4380);
const APP_PORT = Number(process.env.APP_PORT ?? 8081);
const PROGRESS_INTERVAL_MS = 10_000;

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
    stop(
      `Port ${port} is in use: stop the program that uses it, or set ${setting} to another port.`,
    );

const children = [];
function leave(code) {
  for (const { pid } of children.splice(0))
    try {
      process.kill(-pid);
    } catch {
      // The process has exited already.
    }
  process.exit(code);
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => leave(0));

function launch(name, command, args, options) {
  // Detached, it gets its own process group, so that its descendants are killed with it.
  const child = spawn(command, args, { cwd: root, detached: true, ...options });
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

/** Logs the start of a task, and its duration while it is running. */
async function during(what, work) {
  const start = Date.now();
  console.log(`${what}…`);
  const seconds = () => Math.round((Date.now() - start) / 1000);
  const timer = setInterval(() => console.log(`  … ${seconds()} s`), PROGRESS_INTERVAL_MS);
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
// The server prints the codes that a real one would mail.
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

/**
 * Requests the script once, which bundles the app, so that the page opens immediately afterwards.
 */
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
