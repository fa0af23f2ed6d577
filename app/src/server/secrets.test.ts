/** @jest-environment node */
import { DEMO_LOGIN } from '../../../localServer/src';
import { configureMobileMonitoring, reportMobileError } from '../monitoring/errorReports';
import { fetchServer } from '../session/serverHeaders';
import { loadSessionToken } from '../session/sessionToken';
import { changePassword } from './passwordChange';
import { rpc } from './procedureCall';
import { authHeaders } from './requestContext';
import { confirmIdentity, sendSignInCode, signIn, signInWithCode, signOut } from './signInRequests';
import { signedInServer } from './testing/realServer';

// The crash reporter starts a timer on import.
jest.useFakeTimers({ advanceTimers: true });
// The fake timers cover the whole file, so they end after its last test.
afterAll(() => void jest.useRealTimers());

test('writes no secret to logs or crash reports', async () => {
  const lines: unknown[][] = [];
  // Replaces the console methods before the server starts, so that output from the setup is
  // checked as well.
  for (const level of ['debug', 'log', 'info', 'warn', 'error'] as const)
    jest.spyOn(console, level).mockImplementation((...line) => void lines.push(line));

  const server = await signedInServer();
  const { email, password } = DEMO_LOGIN;
  const secrets = new Set([password, 'secret-2', '000000']);
  const monitor = async () => {
    server.failNext('config', { status: 200, body: '{"dsn":"https://key@reports.example/0"}' });
    const send = (url: string, init: RequestInit) => fetchServer(url, init, server.address);
    await configureMobileMonitoring(server.address, await authHeaders(), send);
  };
  /** Runs the task twice: first with a gateway error that echoes the request, then successfully. */
  const act = async (endpoint: string, task: () => Promise<unknown>) => {
    // The echo carries the current token and password, at the top level and under `json`, so that
    // the secrets are in the message in either shape of the body.
    const echo = `authorization: Bearer ${await loadSessionToken()}, {"password":"${password}"}`;
    server.failNext(endpoint, {
      status: 502,
      body: JSON.stringify({ message: echo, json: { message: echo } }),
    });
    for (let attempt = 1; attempt <= 2; attempt++) {
      await task().catch((error) => reportMobileError(error, 'test'));
      // A task may replace the token, so the one in use after each attempt joins the set.
      secrets.add(await loadSessionToken());
    }
  };

  await monitor();
  await act('me', () => rpc('me'));
  await act('confirm-identity', () => confirmIdentity({ password }));
  await act('change-password', () => changePassword(password, 'secret-2'));
  await act('sign-out', signOut);
  await monitor();
  await act('sign-in/email', () => signIn(email, password));
  await sendSignInCode(email);
  const code = server.accounts.codes.get(email)!;
  await act('sign-in/email-otp', () => signInWithCode(email, '000000'));
  await act('sign-in/email-otp', () => signInWithCode(email, code));
  // Gives reports that are still being sent a moment to arrive before the server stops.
  await jest.advanceTimersByTimeAsync(100);
  await server.stop();

  const reports = server.requests.filter(({ path }) => path.startsWith('native/'));
  // Without enough reports, the check below would prove little: an empty list contains no secret
  // either.
  expect(reports.length).toBeGreaterThan(3);
  const written = JSON.stringify([lines, reports.map(({ body }) => body)]);
  // The code is added here because it was created after the set. Sign-out can leave an empty
  // token, which is filtered out, since any string contains the empty one.
  for (const secret of [...secrets, code].filter(Boolean)) expect(written).not.toContain(secret);
});
