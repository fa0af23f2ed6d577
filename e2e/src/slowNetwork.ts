import { connect, createServer, type Server } from 'node:net';
import { pipeline } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';

/**
 * Forwards connections to a server for HTTP/1.1 or one for HTTP/2. As in a mobile network, all
 * responses wait in the same queue. Each connection has up to 64 KB there, like a TCP window.
 */
export function createSlowNetwork(
  bytesPerMs: number,
  ports: { http1: number; http2: number },
): Server {
  let emptyAt = 0;
  async function* transmit(response: AsyncIterable<Buffer>) {
    for await (const data of response) {
      const now = performance.now();
      emptyAt = Math.max(emptyAt, now) + data.length / bytesPerMs;
      await sleep(emptyAt - now);
      yield data;
    }
  }
  return createServer((client) =>
    client.once('data', (start) => {
      const server = connect(start.toString().startsWith('PRI ') ? ports.http2 : ports.http1);
      server.write(start);
      client.pipe(server);
      // Either side may close the connection at any time.
      pipeline(server, transmit, client, () => {});
    }),
  );
}
