/*
 * Signs in over HTTP once and returns functions that reuse the token from then on. `call` sends
 * one request and returns its parsed reply, while `follow` keeps a response open and feeds its
 * chunks to an event parser. Both wrap their input in a `json` property.
 */
import { createEventFrames } from '@wemblix/client/server';
import type {
  ProcedureInput,
  ProcedureName,
  ProcedureReply,
  ThreadTargetInput,
} from '@wemblix/schema/contract';
import type { ProductEvent } from '@wemblix/schema/thread';
import { DEMO_LOGIN, type LocalServer } from './server';

/** Creates an API client that is signed in with the demo account. */
export async function signedInClient({ address }: LocalServer) {
  const post = (path: string, body: unknown, headers = {}) =>
    fetch(address + path, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...headers },
      body: JSON.stringify(body),
    });
  const signIn = await post('/api/auth/sign-in/email', DEMO_LOGIN);
  // The token arrives in a response header, not in the body.
  const authorization = `Bearer ${signIn.headers.get('set-auth-token')}`;

  return {
    async call<Name extends ProcedureName>(
      name: Name,
      input: ProcedureInput<Name>,
      spaceId = 'space-home',
    ): Promise<ProcedureReply<Name>> {
      const headers = { authorization, 'x-wemblet-space-id': spaceId };
      const reply = await post(`/rpc/${name}`, { json: input }, headers);
      // Parsed before the status is checked, because the error below takes its message from the
      // same body.
      const { json } = await reply.json();
      if (!reply.ok) throw new Error(`${name}: ${reply.status} ${json.message}`);
      return json;
    },

    /** Reads the events of a thread until `isLast` returns true or the stream ends. */
    async follow(
      target: ThreadTargetInput,
      cursor: number,
      isLast: (event: ProductEvent) => boolean,
    ): Promise<void> {
      const headers = { authorization, accept: 'text/event-stream' };
      const reply = await post('/rpc/threads/subscribe', { json: { ...target, cursor } }, headers);
      let isOver = false;
      const read = createEventFrames((event) => {
        // Once `isLast` has returned true, `||=` no longer calls it, even if the same chunk
        // contains more events.
        isOver ||= isLast(event as unknown as ProductEvent);
      });
      for await (const chunk of reply.body!) {
        read(chunk);
        // Leaving the loop early also cancels the response body, which ends the subscription.
        if (isOver) return;
      }
    },
  };
}
export type TestClient = Awaited<ReturnType<typeof signedInClient>>;
