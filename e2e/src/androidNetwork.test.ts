/*
 * Compiles the app's Kotlin network code together with a small client, runs it on a desktop Java,
 * and compares the lines it prints with the expected ones. The client talks through a simulated
 * slow network to two local servers, one for HTTP/1 and one for HTTP/2, which share the same
 * replies. Compiled classes and helper files go to one temporary folder, which is removed at the
 * end along with closing the servers.
 */
import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage } from 'node:http';
import { createServer as createHttp2Server } from 'node:http2';
import type { AddressInfo, Server } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { createSlowNetwork } from './slowNetwork';

// Tests the network code of the Android app with OkHttp, the HTTP library that it uses there.
jest.setTimeout(120_000);

/**
 * Also serves as the compiler's output and as part of the class path, so the client finds its
 * classes here.
 */
const folder = mkdtempSync(join(tmpdir(), 'android-network-'));
/**
 * `listen` adds to this list before it waits, so servers are closed even if the test fails
 * halfway.
 */
const servers: Server[] = [];
afterAll(() => {
  for (const server of servers) server.close();
  rmSync(folder, { recursive: true });
});

/**
 * The promise is rejected when Java exits with an error, so a failed compilation ends the test
 * before the client runs.
 */
const java = (...args: string[]) => promisify(execFile)(process.env.WEMBLIX_JAVA ?? 'java', args);

/** Compiles `androidClient.kt`, and returns its class path. */
async function compileClient(): Promise<string> {
  // Resolving `package.json` finds the package's folder wherever npm has installed it.
  const inPackage = (name: string, path: string) =>
    join(dirname(require.resolve(`${name}/package.json`)), path);
  const kotlin = inPackage('kotlin-compiler', 'lib');
  // npm has no package of its own for OkHttp.
  const okHttp = inPackage('allure-commandline', 'dist/plugins/jira-plugin/lib');
  const network = 'ReactAndroid/src/main/java/com/facebook/react/modules/network';

  // Takes, for example, `okhttp-1.jar` and `okio-1.jar`, but leaves out the other libraries of
  // that plugin.
  const libraries = readdirSync(okHttp).filter((file) => /^ok(http|io)-/.test(file));
  const classPath = [
    folder,
    join(kotlin, 'kotlin-stdlib.jar'),
    ...libraries.map((file) => join(okHttp, file)),
  ].join(':');
  // Stands in for Android's class, so that the code compiles without the Android SDK. It declares
  // just `cacheDir`; code that uses more of `Context` needs it added here.
  const context = join(folder, 'Context.kt');
  writeFileSync(
    context,
    'package android.content; interface Context { val cacheDir: java.io.File }',
  );
  await java(
    ...['-jar', join(kotlin, 'kotlin-compiler.jar')],
    ...['-no-stdlib', '-no-reflect', '-cp', classPath, '-d', folder],
    ...['AppNetwork', 'SendOnce', 'SeparateTransfers'].map((name) =>
      join(__dirname, `../../app/plugins/${name}.kt`),
    ),
    ...[
      'CookieJarContainer',
      'OkHttpClientFactory',
      'OkHttpClientProvider',
      'ReactCookieJarContainer',
    ].map((name) => inPackage('react-native', `${network}/${name}.kt`)),
    ...[context, join(__dirname, 'androidClient.kt')],
  );
  return classPath;
}

async function listen(server: Server): Promise<number> {
  servers.push(server);
  // Port 0 lets the system choose a free port, which can be read only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return (server.address() as AddressInfo).port;
}

/**
 * The part that the responses of HTTP/1 and HTTP/2 have in common, so that `respond` can serve
 * both.
 */
interface ServerResponse {
  write(data: string): unknown;
  end(data: Buffer): unknown;
  on(event: 'close', listener: () => void): unknown;
}

function respond({ url }: { url?: string }, response: ServerResponse) {
  if (url === '/rpc/artifacts/getById') return response.end(Buffer.from('picture'));
  // The size determines how long the slow download takes: 1,000,000 / 125 = 8,000 ms.
  if (url === '/rpc/artifacts/get') return response.end(Buffer.alloc(1_000_000));
  // Other paths get an endless stream with a line every 100 ms. The timer must stop when the
  // client leaves, or it would keep writing and running.
  const timer = setInterval(() => response.write(`${Date.now()}\n`), 100);
  response.on('close', () => clearInterval(timer));
}

/** Closes a connection when it is used again, like a server that has just found it idle. */
function respondOnce(request: IncomingMessage, response: ServerResponse) {
  // Bytes already written mean that this connection has answered an earlier request. The first
  // request on a connection finds 0 here and gets its reply.
  if (request.socket.bytesWritten > 0) return request.socket.destroy();
  respond(request, response);
}

test('downloads reach the server, leave the event stream open, and can be canceled', async () => {
  // Both servers must listen first, because the slow network needs their ports.
  const http1 = await listen(createServer(respondOnce));
  const http2 = await listen(createHttp2Server(respond));
  // The download takes eight seconds, four times as long as OkHttp waits for the reply to a ping.
  const network = await listen(createSlowNetwork(125, { http1, http2 }));
  // Nothing listens at the first address.
  const hosts = join(folder, 'hosts');
  writeFileSync(hosts, '127.0.0.2 server\n127.0.0.1 server');
  const client = ['-cp', await compileClient(), 'com.wemblix.android.AndroidClientKt'];
  const { stdout } = await java(
    `-Djdk.net.hosts.file=${hosts}`,
    ...client,
    `http://server:${network}`,
  );
  // The order counts too: the further event must come after the large download, which proves that
  // the stream has survived it.
  expect(stdout.trim().split('\n')).toEqual([
    'Next connection to server/127.0.0.1',
    'Downloaded picture',
    'Downloaded picture',
    'Sent again: false',
    'Downloaded 1000000 bytes',
    'Received another event',
    'Canceled: true',
  ]);
});
