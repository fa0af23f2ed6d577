/** @jest-environment node */
import { DEMO_LOGIN, type LocalServer } from '../../../localServer/src';
import { readStored } from '../platform/secureStore';
import { loadSessionToken, currentSessionGeneration, currentReadySessionGeneration, loadVerifiedIntegrationsScope } from '../session/sessionToken';
import { selectedSpaceId, selectSpace, shownSpaceId } from '../session/spaceSelection';
import { changePassword } from './passwordChange';
import { rpc } from './procedureCall';
import { rpcIn } from './spaceCall';
import { signIn, signOut } from './signInRequests';
import { signedInServer } from './testing/realServer';

const rng = (seed: number) => () => {
  seed = (seed + 0x6d2b79f5) | 0;
  let t = Math.imul(seed ^ (seed >>> 15), 1 | seed);
  t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
  return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
};
const VALID = ['space-home', 'space-studio'];
jest.setTimeout(200_000);
test('storm', async () => {
  const problems: string[] = [];
  for (let seed = 1; seed <= 60; seed += 1) {
    const random = rng(seed);
    const pick = <T,>(list: readonly T[]) => list[Math.floor(random() * list.length)]!;
    const server: LocalServer = await signedInServer();
    let password = DEMO_LOGIN.password;
    const log: string[] = [];
    const running: Promise<unknown>[] = [];
    const releases: (() => void)[] = [];
    let changing = false;
    for (let step = 0; step < 25; step += 1) {
      const dice = random();
      if (dice < 0.25) {
        const space = pick([...VALID, 'gone-1', 'gone-2']);
        log.push(`select ${space}`);
        running.push(selectSpace(space));
      } else if (dice < 0.65) {
        const name = pick(['me', 'bots/list', 'spaces/list'] as const);
        const at = selectedSpaceId();
        const own = random() < 0.3 ? pick(VALID) : null;
        log.push(`call ${name} at ${at} own ${own}`);
        const index = log.length;
        running.push(
          (own ? rpcIn(own) : rpc)(name).then(
            (reply) => {
              const expected = own ?? at;
              const got = name === 'me' ? (reply as any).spaceId : name === 'spaces/list' ? (reply as any).current.id : expected;
              if (expected && VALID.includes(expected) && got !== expected) problems.push(`${seed}: #${index} ${name} asked ${expected} got ${got}`);
            },
            (e) => { log.push(`  #${index} failed ${e.message}`); },
          ),
        );
      } else if (dice < 0.72) {
        log.push('fail spaces/list');
        server.failNext('spaces/list', pick([{ status: 503 }, 'cutBefore', 'cutAfter'] as const));
      } else if (dice < 0.8) {
        const name = pick(['me', 'spaces/list', 'bots/list'] as const);
        log.push(`hold ${name}`);
        releases.push(server.hold(name));
      } else if (dice < 0.86 && !changing) {
        changing = true;
        const next = `pass-${seed}-${step}-long`;
        log.push('change password');
        const old = password;
        running.push(changePassword(old, next).then(() => { password = next; }, (e) => log.push(`  pw failed ${e.message}`)).finally(() => { changing = false; }));
      } else if (releases.length) {
        log.push('release');
        releases.shift()!();
      }
      for (let i = Math.floor(random() * 6); i > 0; i -= 1) await new Promise(setImmediate);
    }
    for (const release of releases) release();
    await Promise.all(running);
    for (let i = 0; i < 20; i += 1) await new Promise(setImmediate);
    const stored = (await readStored('wemblet.space_id')) || null;
    const token = await loadSessionToken();
    if (selectedSpaceId() !== shownSpaceId()) problems.push(`${seed}: suspended for good`);
    if (stored !== shownSpaceId()) problems.push(`${seed}: stored ${stored} shown ${shownSpaceId()}`);
    if (!token) problems.push(`${seed}: signed out`);
    if (currentSessionGeneration() !== currentReadySessionGeneration()) problems.push(`${seed}: never ready`);
    const me = await rpc('me').catch((e) => e);
    if (!me.userId) problems.push(`${seed}: me ${me.message}`);
    await new Promise((r) => setTimeout(r, 10));
    const v = await loadVerifiedIntegrationsScope();
    if (v?.selectionId !== selectedSpaceId()) problems.push(`${seed}: verified ${JSON.stringify(v)} selected ${selectedSpaceId()}`);
    if (problems.some((p) => p.startsWith(`${seed}:`)) ) console.log(seed, log.join('\n'));
    await signOut().catch(() => {});
    await server.stop();
    if (problems.length > 4) break;
  }
  expect(problems).toEqual([]);
});
