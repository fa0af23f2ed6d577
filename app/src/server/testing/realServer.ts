import { DEMO_LOGIN, type LocalServer, startLocalServer } from '../../../../localServer/src';
import { directoryObserver } from '../../chats/chatDirectory';
import { saveApiBase } from '../../session/changeServer';
import { observeCalls } from '../callObserver';
import { signIn } from '../signInRequests';

// The local server needs the streams of Node to send events.
const { ReadableStream, TransformStream, TextEncoderStream } =
  jest.requireActual('node:stream/web');
Object.assign(globalThis, { ReadableStream, TransformStream, TextEncoderStream });

// Replaces React Native's fetch, which needs a device, with Node's, and fails with similar errors.
const { originalfetch } = globalThis as unknown as { originalfetch: typeof fetch };
const fetchByNode: typeof fetch = (input, init) =>
  originalfetch(input, init).catch((error) => {
    throw new Error(`fetch failed: ${error.message}`);
  });
globalThis.fetch = fetchByNode;

/** Starts a local server and signs the app in to it. */
export async function signedInServer(): Promise<LocalServer> {
  globalThis.fetch = fetchByNode;
  const server = await startLocalServer();
  await saveApiBase(server.address);
  observeCalls(directoryObserver);
  await signIn(DEMO_LOGIN.email, DEMO_LOGIN.password);
  return server;
}
