/*
 * Turns a prompt into the script that a bot plays as its reply. `scriptFor` looks for a word of
 * the prompt among the keys of `REPLIES`, then for a greeting, and otherwise falls back to an
 * ordinary answer. A script drives the bot through awaited steps such as thinking, tool calls and
 * text, and may change the world on the way, for example by adding a file or a routine. The
 * scripts written out here end by returning undefined, except `fail`, which throws `WorkFailed`.
 */
import { ASK_REPLIES } from './askReplies';
import { type Script, WorkFailed } from './botAtWork';
import { CARD_REPLIES } from './cardReplies';
import { COMPUTER_REPLIES } from './computerReplies';
import { harbourPicture, writePlan } from './sampleFiles';
import { addRoutine } from './sampleRoutines';
import { CODE, DIAGRAM, LONG_TEXT, TABLE } from './sampleTexts';
import { type Reply, says } from './scripts';

/** Scripted replies by keyword. */
const REPLIES: Record<string, Reply> = {
  ...ASK_REPLIES,
  ...CARD_REPLIES,
  ...COMPUTER_REPLIES,
  fail: {
    does: 'fails',
    script: async (bot) => {
      await bot.think();
      await bot.use('web_search', 'Searching the web.');
      await bot.say('Here is what I');
      // Thrown after a sentence has begun, so that the run fails with a partial reply. That text
      // must stay in the thread.
      throw new WorkFailed('The model provider is overloaded. Try again later.');
    },
  },
  long: { does: 'writes a long text', script: says(LONG_TEXT) },
  table: { does: 'draws a table', script: says(TABLE) },
  code: { does: 'writes code', script: says(CODE) },
  diagram: { does: 'draws a diagram', script: says(DIAGRAM) },
  picture: {
    does: 'sends a picture',
    script: async (bot, world) => {
      await bot.use('create_image', 'Painting.');
      await bot.say('The harbour in the evening:');
      const { spaceId } = world.bots.get(bot.botId)!;
      // The picture is created once and found again by its id, so asking twice adds two image
      // blocks that share one artifact.
      const { id: artifactId, mimeType, name } = harbourPicture(world, spaceId);
      bot.add({ kind: 'image', artifactId, mimeType, name });
      return undefined;
    },
  },
  file: {
    does: 'writes a file, and a new version the next time',
    script: async (bot, world) => {
      await bot.use('write_file', 'Writing it down.');
      await bot.say('Here is the plan for the evening:');
      const { spaceId } = world.bots.get(bot.botId)!;
      const { id: artifactId, mimeType, name, size } = writePlan(world, bot.botId, spaceId);
      bot.add({ kind: 'file', artifactId, mimeType, name, size });
      return undefined;
    },
  },
  page: {
    does: 'builds a page, and adds to it the next time',
    script: async (bot, world) => {
      await bot.use('create_page', 'Building the page.');
      await bot.say('Here is the list, for you to tick off:');
      // The bot may be talking in a group. Then the page belongs to the group, otherwise to the
      // bot itself.
      const group = [...world.groups.values()].find(({ threadId }) => threadId === bot.threadId);
      bot.add(world.pages.writeGuestList(group ? { groupId: group.id } : { botId: bot.botId }));
      return undefined;
    },
  },
  routine: {
    does: 'does something every morning',
    script: async (bot, world) => {
      await bot.use('create_routine', 'Setting it up.');
      const { name } = addRoutine(world, bot.botId);
      await bot.say(`Done: “${name}”, on weekdays at eight. You find it among my routines.`);
      return undefined;
    },
  },
  helper: {
    does: 'lets a helper do a part',
    script: async (bot) => {
      await bot.think();
      await bot.delegate(
        { name: 'Scout', task: 'Compare the prices' },
        'Three shops, one is cheap',
      );
      await bot.say('Scout compared the prices: **Corner Store** is the cheapest.');
      return undefined;
    },
  },
  ring: {
    does: 'calls you',
    script: async (bot, world) => {
      await bot.say('I will call you, that is quicker.');
      const { botId } = bot;
      // Looked up by the bot's id, not by `bot.threadId`, so a request made in a group still rings
      // with the thread stored under the bot.
      const thread = world.threads.get(botId)!;
      world.botCalls.ring(world.bots.get(botId)!, thread, 'There you are! It is about today.');
      return undefined;
    },
  },
  help: {
    does: 'lists these words',
    script: says(
      () =>
        `Say one of these words to see what I can do:\n\n${Object.entries(REPLIES)
          .map(([word, { does }]) => `- **${word}** ${does}`)
          .join('\n')}`,
    ),
  },
};

/** Default reply, with a tool call. */
const answersOrdinarily: Script = async (bot) => {
  await bot.think();
  await bot.say('Let me look into that.');
  await bot.use('web_search', 'Searching the web.');
  await bot.use('read_file', 'Reading the notes.');
  // Line breaks and repeated spaces become single spaces, so that a prompt of several lines fits
  // into the quoted sentence.
  const topic = bot.prompt.replace(/\s+/g, ' ').trim();
  await bot.say(
    `About “${topic}”, three things stand out:\n\n` +
      '1. Your notes from last week already cover **half of it**.\n' +
      '2. Two open points need a date.\n' +
      '3. Nobody has answered the last e-mail yet.\n\n' +
      'Shall I write a short plan? (Say *help* to see what else I can show.)',
  );
  return undefined;
};

/**
 * The `\b` demands a whole word: “Hi Mira” is a greeting, “history” is not.
 */
const GREETING = /^\s*(?:hi|hello|hey|good (?:morning|evening))\b/i;

/** Selects the reply by the first keyword in the prompt. */
export function scriptFor(prompt: string): Script {
  // Words are runs of the letters a to z, so “Table, please!” gives `table` and `please`. A prompt
  // without such letters has no match, hence the empty list.
  const words = prompt.toLowerCase().match(/[a-z]+/g) ?? [];
  // The order in the prompt decides, not the order of the keys: “code a table” selects `code`.
  // `Object.hasOwn` keeps inherited names such as “constructor” from passing as keywords.
  const known = words.find((word) => Object.hasOwn(REPLIES, word));
  if (known) return REPLIES[known]!.script;
  return GREETING.test(prompt)
    ? says(({ name }) => `Hello! ${name} here. What can I do for you?`)
    : answersOrdinarily;
}
