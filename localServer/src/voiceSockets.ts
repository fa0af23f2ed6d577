/*
 * Accepts WebSocket upgrades on an existing HTTP server and hands each socket to dictation or to a
 * live call. Headers are first restored from the subprotocol, then they select the world, and the
 * path selects the handler. Dictation sends audio frames to the recognizer, whose callbacks write
 * text back to the same socket.
 */
import type { IncomingHttpHeaders, Server } from 'node:http';
import { VOICE_DICTATION_WS_PATH, VOICE_LIVE_WS_PATH } from '@wemblix/schema/voice';
import { type WebSocket, WebSocketServer } from 'ws';
import { type LiveCalls, takeLiveCall } from './liveCalls';
import type { SpeechRecognizer } from './speechRecognizer';
import type { World } from './world';

const HEADERS_PROTOCOL = 'headers.';

/** Browsers can't set headers on a WebSocket. The app sends them as the name of a subprotocol. */
function headersOf(headers: IncomingHttpHeaders): IncomingHttpHeaders {
  const protocol = headers['sec-websocket-protocol'] ?? '';
  if (!protocol.startsWith(HEADERS_PROTOCOL)) return headers;
  const encoded = protocol.slice(HEADERS_PROTOCOL.length);
  // Decoded entries replace real headers of the same name. For example, "headers.eyJhIjoiYiJ9"
  // adds a header "a" with the value "b". The base64url alphabet fits here because a subprotocol
  // name can't contain "/" or "=".
  return { ...headers, ...JSON.parse(Buffer.from(encoded, 'base64url').toString('utf8')) };
}

interface VoiceSocketOptions {
  recognizer: SpeechRecognizer;
  calls: LiveCalls;
  worldOf(headers: IncomingHttpHeaders): World | undefined;
}

/** The WebSockets of dictation and live calls. */
export function openVoiceSockets(http: Server, { recognizer, calls, worldOf }: VoiceSocketOptions) {
  const sockets = new WebSocketServer({ noServer: true });
  http.on('upgrade', (request, connection, head) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://local');
    const headers = headersOf(request.headers);
    const world = worldOf(headers);
    const isKnown = pathname === VOICE_DICTATION_WS_PATH || pathname === VOICE_LIVE_WS_PATH;
    if (!world || !isKnown) {
      // A missing world takes precedence, so an unknown path gets 401 rather than 404 in that
      // case. No WebSocket exists yet, so the refusal is written as a raw HTTP response.
      connection.end(`HTTP/1.1 ${world ? '404 Not Found' : '401 Unauthorized'}\r\n\r\n`);
      return;
    }
    sockets.handleUpgrade(request, connection, head, (socket) => {
      if (pathname === VOICE_DICTATION_WS_PATH) takeDictation(socket, recognizer);
      else takeLiveCall(socket, searchParams, { recognizer, calls, world });
    });
  });
  return {
    /** Closes all connections, like a network failure. */
    drop() {
      // `terminate` destroys the connection without a closing handshake, unlike `close`.
      for (const socket of sockets.clients) socket.terminate();
    },
  };
}

function takeDictation(socket: WebSocket, recognizer: SpeechRecognizer) {
  const say = (message: object) => socket.send(JSON.stringify(message));
  const listen = recognizer.listen({
    begin: () => say({ type: 'partial', text: '…' }),
    words(sentence) {
      say({ type: 'partial', text: sentence });
      say({ type: 'committed', text: sentence });
    },
  });
  socket.on('message', (frame) => {
    const { type, data } = JSON.parse(String(frame));
    if (type === 'audio') listen(Buffer.from(data, 'base64'));
  });
}
