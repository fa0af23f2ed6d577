/*
 * Runs random requests with delayed replies against a chat directory and compares it with a
 * simulated server, the `bots` map. Each request is processed at one random moment and answered at
 * a later one, so replies can arrive in another order than they were asked. After every step the
 * directory must show no bot twice and none whose removal was answered; at the end, a fresh list
 * must make it equal to the server.
 */
import { aBot, aSpace } from '../testing';
import { createChatDirectory } from './chatDirectory';
import { takeReply } from './directoryReplies';

/**
 * The same seed gives the same sequence, so the seed in a problem is enough to replay its run.
 */
const rng = (seed: number) => () => {
  seed = (seed + 0x6d2b79f5) | 0;
  let t = Math.imul(seed ^ (seed >>> 15), 1 | seed);
  t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
  // `>>> 0` makes the number unsigned, so the result is at least 0 and below 1, and `pick` never
  // reaches past the end of a list.
  return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
};
test('storm', () => {
  const problems: string[] = [];
  for (let seed = 1; seed <= 3000 && problems.length < 5; seed += 1) {
    const random = rng(seed);
    const pick = <T,>(list: readonly T[]) => list[Math.floor(random() * list.length)]!;
    const directory = createChatDirectory(() => {});
    const bots = new Map<string, any>();
    const spaces = ['s1', 's2'];
    let n = 0;
    // Ids and names share one counter, so no value is used twice in a run, and an outdated name
    // can be told from the current one.
    const make = () => { n += 1; const bot = aBot({ id: `b${n}`, spaceId: pick(spaces), name: `v${n}` } as any); bots.set(bot.id, bot); return bot; };
    for (let i = 0; i < 3; i += 1) make();
    const inSpace = (id: string) => [...bots.values()].filter((b) => b.spaceId === id).map((b) => ({ ...b }));
    const nav = (current: string) => {
      const all = spaces.map((id) => aSpace({ id, name: id, isDefault: id === 's1', bots: inSpace(id), groups: [] } as any));
      return { current: all.find(({ id }) => id === current), spaces: all } as any;
    };
    const log: string[] = [];
    // pending: asked -> processed -> arrives
    const flights: { step: number; run: () => void }[] = [];
    // Filled only when the reply to a removal has been taken. Before that, the directory may still
    // show the bot.
    const ownGone = new Set<string>();
    const ask = (step: number, name: string, input: any, spaceId: string | null, process: () => any) => {
      // The moment of asking is kept and handed over with the reply, since the server may have
      // changed in between.
      const asked = directory.now();
      const t1 = step + random() * 4;
      const t2 = t1 + random() * 6;
      log.push(`${step} ask ${name} ${JSON.stringify(input)} ${spaceId}`);
      flights.push({ step: t1, run: () => {
        // Cloned when processed, so later changes on the server don't leak into a reply that is
        // still on its way. An update of a bot that is already gone gives undefined and is never
        // answered.
        const reply = structuredClone(process());
        if (reply === undefined) return;
        flights.push({ step: t2, run: () => {
          log.push(`   answered ${name} ${JSON.stringify(input)}`);
          takeReply(directory, name as any, { input, reply, spaceId, asked } as any);
          if (name === 'bots/remove') ownGone.add(input.botId);
        } });
      } });
    };
    for (let step = 0; step < 45; step += 1) {
      // Requests stop after step 29. A reply takes less than 4 + 6 steps, so all have arrived
      // before the last step.
      if (step < 30) {
        // The remaining share of the dice renames a bot without a request, so the directory can
        // learn of it only from a later reply.
        const dice = random();
        const space = pick(spaces);
        const bot = pick([...bots.values()]);
        if (dice < 0.25) ask(step, 'spaces/list', {}, space, () => nav(space));
        else if (dice < 0.45) ask(step, 'bots/list', {}, space, () => inSpace(space));
        else if (dice < 0.55) ask(step, 'bots/create', {}, null, make);
        else if (dice < 0.65 && bot) ask(step, 'bots/get', { botId: bot.id }, null, () => bots.get(bot.id));
        else if (dice < 0.8 && bot) ask(step, 'bots/update', { botId: bot.id }, null, () => { const b = bots.get(bot.id); if (!b) return undefined; n += 1; b.name = `v${n}`; return b; });
        else if (dice < 0.88 && bot) ask(step, 'bots/remove', { botId: bot.id }, null, () => { bots.delete(bot.id); return { ok: true }; });
        else if (bot) { n += 1; bot.name = `v${n}`; }
      }
      // Sorted again for each flight, because processing one adds its reply, which may be due in
      // this same step.
      for (let due; (due = flights.filter((f) => f.step <= step).sort((a, b) => a.step - b.step)[0]); ) { flights.splice(flights.indexOf(due), 1); due.run(); }
      const ids = directory.spaces().flatMap((s) => s.bots.map(({ id }) => id));
      if (new Set(ids).size !== ids.length) { problems.push(`${seed}@${step}: twice ${ids}\n${log.join('\n')}`); break; }
      const back = ids.filter((id) => ownGone.has(id));
      if (back.length) { problems.push(`${seed}@${step}: back ${back}\n${log.join('\n')}`); break; }
    }
    const asked = directory.now();
    // Nothing is in flight anymore, so this list of all spaces has the final state, and any
    // difference left comes from how earlier replies were merged.
    takeReply(directory, 'spaces/list', { input: {}, reply: structuredClone(nav('s1')), spaceId: 's1', asked } as any);
    const shown = directory.spaces().flatMap((s) => s.bots.map((b) => `${s.id}:${b.id}:${b.name}`)).sort().join();
    const real = [...bots.values()].map((b) => `${b.spaceId}:${b.id}:${b.name}`).sort().join();
    if (shown !== real) problems.push(`${seed} end: ${shown}\n  real ${real}\n${log.join('\n')}`);
  }
  // Comparing with an empty list prints the problems on failure, each cut to 1500 characters
  // because the logs are long.
  expect(problems.map((p) => p.slice(0, 1500))).toEqual([]);
});
