import { DEMO_LOGIN, type LocalServer, startLocalServer } from '../../../../localServer/src';
import { directoryObserver } from '../../chats/chatDirectory';
import { saveApiBase } from '../../session/changeServer';
import { observeCalls } from '../callObserver';
import { signIn } from '../signInRequests';

// Node's fetch in place of the phone's, which needs the phone. It fails as that one does.
const { originalfetch } = globalThis as unknown as { originalfetch: typeof fetch };
globalThis.fetch = (input, init) =>
  originalfetch(input, init).catch((error) => {
    throw new Error(`fetch failed: ${error.message}`);
  });

/** A server of its own, which the app is pointed at and signed in to. */
export async function signedInServer(): Promise<LocalServer> {
  // Its responses arrive at any time, also outside of `act`.
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });
  const server = await startLocalServer();
  await saveApiBase(server.address);
  observeCalls(directoryObserver);
  await signIn(DEMO_LOGIN.email, DEMO_LOGIN.password);
  return server;
}
