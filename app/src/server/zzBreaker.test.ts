/** @jest-environment node */
import { DEMO_LOGIN, startLocalServer, type LocalServer } from '../../../localServer/src';
import { saveApiBase } from '../session/changeServer';
import { currentApiBase } from '../session/serverAddress';
import { loadSessionToken, currentSessionGeneration, currentReadySessionGeneration } from '../session/sessionToken';
import { selectedSpaceId, selectSpace, shownSpaceId } from '../session/spaceSelection';
import { chatDirectory } from '../chats/chatDirectory';
import { rpc } from './procedureCall';
import { rpcIn } from './spaceCall';
import { queryClient, rpcQuery } from './queryCache';
import { integrationsCacheScope } from './verifiedScope';
import { signIn, signOut } from './signInRequests';
import { signedInServer } from './testing/realServer';

/**
 * Seeded generator of numbers from 0 up to but not including 1. The same seed repeats the same
 * choices, though not necessarily the same timing of replies.
 */
const rng = (seed: number) => () => {
  seed = (seed + 0x6d2b79f5) | 0;
  let t = Math.imul(seed ^ (seed >>> 15), 1 | seed);
  t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
  return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
};
import { registerSessionDiskCache } from '../session/sessionHooks';
import { clearQueries } from './queryCache';
registerSessionDiskCache(() => clearQueries());
jest.setTimeout(200_000);
test('two servers', async () => {
  const problems: string[] = [];
  // Each seed is a separate run with two fresh servers; the loop ends early once four problems are
  // collected.
  for (let seed = 1000; seed <= 1900 && problems.length < 4; seed += 1) {
    const random = rng(seed);
    const pick = <T,>(list: readonly T[]) => list[Math.floor(random() * list.length)]!;
    const one = await signedInServer();
    const two = await startLocalServer();
    // The renamed bot marks data of the second server, so that the checks below can tell where a
    // cached name came from.
    two.world.bots.get('bot-mira')!.name = 'Second';
    const servers: LocalServer[] = [one, two];
    const log: string[] = [];
    const running: Promise<unknown>[] = [];
    const releases: (() => void)[] = [];
    // Logs the start and the outcome of an action without waiting for it. Failures are expected
    // here and become log lines, so `running` never holds a rejecting promise.
    const track = (name: string, p: Promise<unknown>) => { log.push(name); running.push(p.then(() => log.push(`  ok ${name}`), (e) => log.push(`  no ${name}: ${e?.message}`))); };
    for (let step = 0; step < 25; step += 1) {
      // The thresholds are cumulative: 0.45 is past 0.42 but below 0.5, so it selects a space.
      // From 0.88 on, the oldest hold is released, or nothing happens if there is none.
      const dice = random();
      if (dice < 0.15) { const s = pick([0, 1]); track(`server ${s}`, saveApiBase(servers[s]!.address)); }
      else if (dice < 0.35) track('sign in', signIn(DEMO_LOGIN.email, DEMO_LOGIN.password));
      else if (dice < 0.42) track('sign out', signOut());
      else if (dice < 0.5) { const s = pick(['space-home', 'space-studio']); track(`select ${s}`, selectSpace(s)); }
      else if (dice < 0.8) track('call', pick([() => rpc('spaces/list'), () => rpc('me'), () => rpcIn('space-studio')('bots/list'), () => queryClient.fetchQuery(rpcQuery('bots/list')), () => integrationsCacheScope()])());
      else if (dice < 0.88) { const n = pick(['me', 'spaces/list', 'bots/list', 'sign-in/email', 'sign-out']); log.push(`hold ${n}`); releases.push(pick(servers)[pick(['hold', 'holdAnswers'] as const)](n)); }
      else if (releases.length) { log.push('release'); releases.shift()!(); }
      // Yields zero to seven times, so that actions overlap to a varying degree: a draw of 0.5
      // gives four turns.
      for (let i = Math.floor(random() * 8); i > 0; i -= 1) await new Promise(setImmediate);
    }
    // Must come before the wait below, which could otherwise hang on a request that is still held.
    for (const release of releases) release();
    await Promise.all(running);
    // Leaves time for follow-up work that no tracked promise waits for.
    for (let i = 0; i < 20; i += 1) await new Promise(setImmediate);
    // Requests without an authorization header add nothing to the set.
    const tokens = servers.map((s) => new Set(s.requests.flatMap(({ headers }) => headers.authorization ?? [])));
    const leaked = [...tokens[0]!].filter((t) => tokens[1]!.has(t));
    if (leaked.length) problems.push(`${seed}: token at both`);
    const at = servers.findIndex((s) => s.address === currentApiBase());
    if (currentSessionGeneration() !== currentReadySessionGeneration()) problems.push(`${seed}: never ready`);
    if (selectedSpaceId() !== shownSpaceId()) problems.push(`${seed}: suspended`);
    // Ending up signed out is fine; but if a token is left, the current server has to accept it.
    if (await loadSessionToken()) {
      // An error is returned as the value, so it has no `userId` and its message is reported.
      const me = await rpc('me').catch((e) => e);
      if (!me.userId) problems.push(`${seed}: me ${me.message}`);
    }
    const names = JSON.stringify(chatDirectory().spaces());
    if (names.includes('"Second"') && at === 0) problems.push(`${seed}: chats of the other server`);
    if (names.includes('"Mira"') && at === 1) problems.push(`${seed}: chats of the first server`);
    const cached = JSON.stringify(queryClient.getQueryCache().getAll().map(({ queryKey, state }) => [queryKey, state.data]));
    // Query keys start with the server and the session generation. Entries without data are
    // ignored, as they hold nothing from elsewhere.
    const foreign = queryClient.getQueryCache().getAll().filter(({ queryKey, state }) => state.data && (queryKey[0] !== `server:${currentApiBase()}` || queryKey[1] !== `session:${currentSessionGeneration()}`));
    if (foreign.length) problems.push(`${seed}: cache ${JSON.stringify(foreign.map((q) => q.queryKey))}`);
    if (/"Second"/.test(cached) && at === 0) problems.push(`${seed}: cached other server`);
    if (problems.some((p) => p.startsWith(`${seed}:`))) console.log(seed, log.join('\n'));
    await one.stop(); await two.stop();
  }
  // Comparing with an empty list makes a failure print the seeds and their problems.
  expect(problems).toEqual([]);
});
