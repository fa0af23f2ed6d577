/*
 * Scripts two bot replies that act on the bot's computer: one types a price list there line by
 * line, the other stops and hands over to the user. Both first set the machine to running, because
 * its desktop page is refused in other states.
 */
import { handsOver, type Reply, says } from './scripts';

const LINES = [
  'Chairs for the launch\n\n',
  'Corner Store: $38 each, Thursday\n',
  'Harbour Supplies: $41 each, Wednesday\n',
  'Lindholm: sold out until spring\n',
];

/** Replies for which a bot uses its computer. */
export const COMPUTER_REPLIES: Record<string, Reply> = {
  computer: {
    does: 'writes something on its computer, for you to watch',
    script: async (bot, world) => {
      const machine = world.computers.of(world.bots.get(bot.botId)!);
      machine.state = 'running';
      await bot.think();
      // Each write appends to the document and emits a change, so an open desktop page shows the
      // list growing.
      for (const line of LINES) {
        await bot.use('computer_act', 'Typing.');
        machine.write(line);
      }
      await bot.say('The prices are in the notes on my computer.');
      return undefined;
    },
  },
  takeover: {
    does: 'needs you at its computer',
    script: async (bot, world) => {
      world.computers.of(world.bots.get(bot.botId)!).state = 'running';
      await bot.think();
      await bot.say('The shop wants to know whether I am a person.');
      bot.add({ kind: 'computer', state: 'Needs you', text: 'Please **tick the box** for me.' });
      return handsOver((outcome) =>
        says(outcome === 'skipped' ? 'Then I look for another shop.' : 'Thanks! I am in.'),
      );
    },
  },
};
