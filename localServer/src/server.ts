/*
 * Runs an HTTP server on the local machine that answers the app from data in memory. Requests go
 * through answer: fixed pages and scripts are sent at once, while other known paths have their
 * body recorded and pass the delay and simulated faults before they reach the desktop, RPC, voice
 * or account code. The account found in the headers selects a world, which RPC calls and voice
 * sockets share. The returned object lets tests steer faults, cut connections, and stop and
 * restart the server without losing data.
 */
import '@wemblix/schema/quietRefusals';

import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout } from 'node:timers/promises';
import { RPCHandler } from '@orpc/server/node';
import { DIAGRAM_SCRIPT_PATH } from '@wemblix/client/markdown';
import { type Account, createAccounts } from './accounts';
import { answerAllowPage, isAllowPage } from './allowPages';
import { createBotWork } from './botWork';
import { reportIssues } from './contractIssues';
import { isPreviewPath, sendPreview } from './creativePreviews';
import { answerDesktop, desktopRequest } from './desktopPages';
import { sendDiagramScript } from './diagramScript';
import { createLiveCalls } from './liveCalls';
import { PAGE_SCRIPT_PATH, sendPageScript } from './pageScript';
import { procedures } from './procedures';
import { createNewWorld, createSampleWorld } from './sampleWorld';
import { createSpeechRecognizer } from './speechRecognizer';
import { sendStaticFile } from './staticFiles';
import { createSteering, sendLate, simulateFault } from './steering';
import { createTempo } from './tempo';
import { answerVoiceRequest } from './voiceRequests';
import { openVoiceSockets } from './voiceSockets';
import type { World } from './world';
import { worldSteering } from './worldSteering';

export const DEMO_LOGIN = { email: 'ada@wemblix.example', password: 'wemblet-demo', name: 'Ada' };

export interface LocalServerOptions {
  /** 0 selects a free port. */
  port?: number;
  /** Folder of the exported web app, which is served at the same address. */
  appFolder?: string;
  /** Milliseconds per chunk of a reply: 0 for tests, 20 for visible streaming. */
  pace?: number;
  /** Delay of each response in milliseconds. */
  latency?: number;
  /** Enables error reports, which tests can read from `requests`. */
  wantsReports?: boolean;
  /** Called with each code that a real server would mail. */
  onCode?: (email: string, code: string) => void;
}

const MAX_BODY_BYTES = 64 * 1024 * 1024;

async function readBody(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request) {
    size += chunk.length;
    // Checked before the chunk is stored. Exactly 64 MiB (67,108,864 bytes) pass; one byte more
    // throws, which ends in a 500 response.
    if (size > MAX_BODY_BYTES) throw new Error('The request is too large');
    chunks.push(chunk);
  }
  // Decodes after joining, because a chunk can end in the middle of a UTF-8 character.
  return Buffer.concat(chunks).toString('utf8');
}

/**
 * Both anchors matter: localhost matches with or without a port, while a longer host name that
 * begins with localhost does not.
 */
const LOCAL_ORIGIN = /^http:\/\/(localhost|127\.0\.0\.1)(:\d+)?$/;

/** Allows the web app on another local port, but no other web site, to read responses. */
function allowLocalOrigins({ headers }: IncomingMessage, response: ServerResponse) {
  if (!LOCAL_ORIGIN.test(headers.origin ?? '')) return;
  response.setHeader('access-control-allow-origin', headers.origin!);
  response.setHeader('access-control-allow-methods', 'GET, POST');
  response.setHeader(
    'access-control-allow-headers',
    headers['access-control-request-headers'] ?? 'content-type',
  );
  // Browsers hide these headers from scripts of another origin unless they are listed. After
  // sign-in, set-auth-token carries the session token.
  response.setHeader('access-control-expose-headers', 'set-auth-token, retry-after, etag, date');
  response.setHeader('access-control-max-age', '600');
}

/** Starts a server with its own in-memory data. */
export async function startLocalServer(options: LocalServerOptions = {}) {
  const { port = 0, appFolder, pace = 0, latency = 0, wantsReports = false } = options;
  const steering = createSteering();
  const tempo = createTempo(pace);
  const accounts = createAccounts(DEMO_LOGIN, options.onCode);
  const rpc = new RPCHandler(procedures, { clientInterceptors: [reportIssues] });
  const streams = new Set<ServerResponse>();
  const recognizer = createSpeechRecognizer();
  const calls = createLiveCalls();

  const withWork = (world: World) => ({ world, work: createBotWork(world, tempo) });
  // The demo world exists from the start because worldSteering below works on it; other accounts
  // get theirs in callerOf.
  const sample = withWork(createSampleWorld(accounts.demo.userId));
  /** Data by user id. */
  const worlds = new Map<string, typeof sample>([[accounts.demo.userId, sample]]);
  function callerOf(account: Account) {
    const { userId } = account;
    // Creates the world on first use and keeps it, so later calls of the account see the same
    // data. Nothing is awaited between get and set, so parallel requests cannot create two.
    const own = worlds.get(userId) ?? withWork(createNewWorld(userId));
    worlds.set(userId, own);
    return { account, ...own };
  }

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const path = new URL(request.url ?? '/', 'http://local').pathname;
    // Comes before the branches, so that preflight requests and error responses carry these
    // headers too.
    allowLocalOrigins(request, response);
    if (request.method === 'OPTIONS') return response.writeHead(204).end();

    if (path === DIAGRAM_SCRIPT_PATH) return sendDiagramScript(response);
    if (path === PAGE_SCRIPT_PATH) return sendPageScript(request, response);
    if (isPreviewPath(path)) return sendPreview(path, response);
    if (isAllowPage(path)) return answerAllowPage(path, request.method, response);
    const desktop = desktopRequest(path);
    // The path /api/auth/sign-in/email gives the area api/auth and the name sign-in/email. A path
    // that fits no area gives an empty array, so area is undefined and the request goes to the web
    // app's files or gets 404.
    const [, area, name = ''] = desktop
      ? [path, 'desktop', desktop.name]
      : (/^\/(rpc|api\/auth|api\/monitoring|api\/voice)\/(.*)$/.exec(path) ?? []);
    if (!area) {
      if (appFolder && request.method === 'GET') return sendStaticFile(appFolder, path, response);
      return response.writeHead(404).end();
    }
    const body = request.method === 'POST' ? await readBody(request) : '';
    // Recorded before the delay and the faults, so calls that fail on purpose appear in requests
    // too.
    steering.requests.push({ path: name, headers: request.headers, body });
    if (latency) await setTimeout(latency);
    if (!simulateFault(steering.takeFault(name), response)) return;
    await steering.released(name);
    const late = steering.answerReleased(name);
    if (late) sendLate(response, late);
    // Remembers open event streams for dropStreams and forgets each one when it closes.
    if (request.headers.accept === 'text/event-stream') {
      streams.add(response);
      response.once('close', () => streams.delete(response));
    }

    if (desktop) return answerDesktop(desktop, body, response);
    if (area === 'rpc') {
      const account = accounts.accountOf(request.headers);
      // Without a session, caller is undefined, but the call still reaches the RPC handler; the
      // tests expect 401 from /rpc/me in this case.
      const context = { headers: request.headers, caller: account && callerOf(account) };
      // The body has been consumed above. The RPC handler accepts a parsed one.
      const replay = Object.assign(request, { body: body ? JSON.parse(body) : undefined });
      const { matched } = await rpc.handle(replay, response, { prefix: '/rpc', context });
      if (matched) return;
      return sendJson(response, 404, { json: { code: 'NOT_FOUND', message: 'Not Found' } });
    }
    if (area === 'api/monitoring')
      return sendJson(response, 200, wantsReports ? { dsn: 'http://reports@localhost/0' } : {});
    if (area === 'api/voice') {
      if (!accounts.accountOf(request.headers)) return sendJson(response, 401, {});
      const { status = 200, json, audio } = answerVoiceRequest(name, body, recognizer);
      if (!audio) return sendJson(response, status, json);
      response.writeHead(status, { 'content-type': 'audio/wav', 'content-length': audio.length });
      return response.end(audio);
    }
    // Only api/auth is left at this point. An empty body becomes an empty object, since JSON.parse
    // would throw on it.
    const reply = accounts.answer(name, request.headers, body ? JSON.parse(body) : {});
    return sendJson(response, reply.status ?? 200, reply.body ?? {}, reply.headers);
  }

  const http = createServer((request, response) => {
    // createServer ignores the returned promise, so a rejection has to be caught here. Once
    // headers are sent, the status can no longer change and the error is only logged.
    answer(request, response).catch((error) => {
      console.error(error instanceof Error ? error.message : 'The request failed');
      if (!response.headersSent) sendJson(response, 500, { message: 'The server had a problem' });
    });
  });

  const sockets = openVoiceSockets(http, {
    recognizer,
    calls,
    worldOf(headers) {
      const account = accounts.accountOf(headers);
      return account && callerOf(account).world;
    },
  });

  const listen = (wanted: number) =>
    new Promise<number>((resolve, reject) => {
      // A port in use is reported as an error event, which rejects the promise. After success the
      // listener is removed, as it could no longer reject anything and would hide a later error.
      http.once('error', reject);
      http.listen(wanted, '127.0.0.1', () => {
        http.off('error', reject);
        resolve((http.address() as AddressInfo).port);
      });
    });
  /** Stops listening and closes all connections. `comeBack` starts the server again. */
  const leave = () =>
    new Promise<void>((resolve) => {
      // The callback runs only when the connections have ended, so the next two lines end them.
      // closeAllConnections leaves upgraded sockets alone, which is why the voice sockets are
      // dropped separately.
      http.close(() => resolve());
      http.closeAllConnections();
      sockets.drop();
    });

  const ownPort = await listen(port);
  return {
    address: `http://127.0.0.1:${ownPort}`,
    accounts,
    ...steering,
    ...worldSteering(sample.world, tempo),
    /** Sets the next transcripts of speech recognition. */
    hears: recognizer.hears,
    calls,
    /** Cuts all event streams, like a lost connection. */
    dropStreams() {
      for (const stream of streams) stream.destroy();
    },
    leave,
    // Reuses the first port, even one that the system chose, so address stays valid. The worlds
    // live in this closure and survive the pause.
    comeBack: () => listen(ownPort),
    stop: leave,
  };
}
export type LocalServer = Awaited<ReturnType<typeof startLocalServer>>;

function sendJson(
  response: ServerResponse,
  status: number,
  body: unknown,
  headers: Record<string, string> = {},
) {
  response.writeHead(status, { 'content-type': 'application/json', ...headers });
  response.end(JSON.stringify(body));
}
