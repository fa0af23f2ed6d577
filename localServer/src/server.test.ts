/*
 * Checks sign-in, an unknown procedure and simulated failures over real HTTP. The tests share one
 * server on a free port, started once and stopped at the end, so a fault left unused or a server
 * left stopped would affect the tests that follow.
 */
import { DEMO_LOGIN, type LocalServer, startLocalServer } from '.';

let server: LocalServer;
beforeAll(async () => {
  server = await startLocalServer();
});
afterAll(() => server.stop());

const post = (path: string, body: unknown, headers = {}) =>
  fetch(server.address + path, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...headers },
    body: JSON.stringify(body),
  });

test('requires a session and returns its account', async () => {
  const signIn = await post('/api/auth/sign-in/email', DEMO_LOGIN);
  const authorization = `Bearer ${signIn.headers.get('set-auth-token')}`;
  const me = await post('/rpc/me', { json: {} }, { authorization });
  expect(await me.json()).toMatchObject({ json: { email: DEMO_LOGIN.email } });
  expect((await post('/rpc/me', { json: {} })).status).toBe(401);
  expect((await post('/api/auth/sign-in/email', { ...DEMO_LOGIN, password: 'x' })).status).toBe(
    401,
  );
});

test('an unknown procedure returns the same error as an older server', async () => {
  expect((await post('/rpc/no/such', { json: {} })).status).toBe(404);
});

test('stops, restarts, and simulates errors', async () => {
  const healthy = async () => (await post('/rpc/health', { json: {} })).status;
  // One fault is used per request: the first call gets 503, the second loses its connection. Both
  // must be spent before leave, so that the next rejection comes from the closed port.
  server.failNext('health', { status: 503 }, 'cutBefore');
  expect(await healthy()).toBe(503);
  await expect(healthy()).rejects.toThrow();
  await server.leave();
  await expect(healthy()).rejects.toThrow();
  // Listens on the same port again, so server.address stays valid.
  await server.comeBack();
  expect(await healthy()).toBe(200);
});
