import type { AskBlock } from '@wemblix/schema/thread';
import { type BotAtWork, type Question, type Script, WorkFailed } from './botAtWork';
import { CODE, DIAGRAM, LONG_TEXT, PICTURE_ID, TABLE } from './sampleTexts';

/** Thinks, and says something. */
const says =
  (markdown: string | ((bot: BotAtWork) => string)): Script =>
  async (bot) => {
    await bot.think();
    await bot.say(typeof markdown === 'string' ? markdown : markdown(bot));
    return undefined;
  };
/** Says why it asks, then waits. */
const asks =
  (introduction: string, ask: Omit<AskBlock, 'kind' | 'status'>, next: Question['next']): Script =>
  async (bot) => {
    await bot.think();
    await bot.say(introduction);
    return { ask: { kind: 'ask', status: 'pending', ...ask }, next };
  };

const unlessDismissed = (text: string) => (answer: string) =>
  says(answer === 'dismissed' ? 'All right, I go on without it.' : text);

/** What a person can say to see a bot do something in particular, each with what the bot does. */
const REPLIES: Record<string, { does: string; script: Script }> = {
  ask: {
    does: 'asks you to choose',
    script: asks(
      'I found three flights that fit your week.',
      {
        text: 'Which one shall I book?',
        detail: 'All of them can be cancelled until tomorrow.',
        actions: [
          { id: 'early', label: 'Tuesday, 7:10' },
          { id: 'noon', label: 'Tuesday, 12:35' },
          { id: 'late', label: 'Wednesday, 18:50' },
        ],
      },
      (answer) => says(`Good, I take this one: ${answer}.`),
    ),
  },
  question: {
    does: 'asks for an answer in your own words',
    script: asks('One thing is missing in the letter.', { text: 'Who is it for?' }, (answer) =>
      says(`Thanks. It now begins with “Dear ${answer}”.`),
    ),
  },
  approve: {
    does: 'asks before it acts',
    script: asks(
      'The reply to Harbour Supplies is written.',
      {
        text: 'Send this e-mail?',
        detail: 'To: orders@harbour.example\n\nPlease deliver the chairs on Friday.',
        approvalEffectId: 'effect-mail',
        actions: [
          { id: 'allow', label: 'Allow once' },
          { id: 'always', label: 'Always allow' },
          { id: 'deny', label: 'Deny' },
        ],
      },
      (answer) =>
        answer === 'deny'
          ? says('Then it stays a draft.')
          : async (bot) => {
              await bot.use('send_email', 'Sending the e-mail.');
              await bot.say('It is sent.');
              return undefined;
            },
    ),
  },
  secret: {
    does: 'asks for an API key',
    script: asks(
      'The weather service wants a key.',
      { text: 'What is your key for Skyline Weather?', input: 'secret', purpose: 'api_key' },
      unlessDismissed('The key works.'),
    ),
  },
  login: {
    does: 'asks for the login of a website',
    script: asks(
      'I need to sign in to see the invoice.',
      {
        text: 'Sign in to Harbour Supplies',
        input: 'secret',
        credential: {
          name: 'harbour_login',
          origin: 'https://shop.harbour.example',
          auth: { type: 'login' },
        },
      },
      unlessDismissed('I am in. The invoice is from Monday, over $240.'),
    ),
  },
  fail: {
    does: 'fails',
    script: async (bot) => {
      await bot.think();
      await bot.use('web_search', 'Searching the web.');
      await bot.say('Here is what I');
      throw new WorkFailed('The model provider is overloaded. Try again later.');
    },
  },
  long: { does: 'writes a long text', script: says(LONG_TEXT) },
  table: { does: 'draws a table', script: says(TABLE) },
  code: { does: 'writes code', script: says(CODE) },
  diagram: { does: 'draws a diagram', script: says(DIAGRAM) },
  picture: {
    does: 'sends a picture',
    script: async (bot) => {
      await bot.use('create_image', 'Painting.');
      await bot.say('The harbour in the evening:');
      bot.add({
        kind: 'image',
        artifactId: PICTURE_ID,
        mimeType: 'image/png',
        name: 'Harbour.png',
      });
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

/** Looks around first, as for any ordinary request. */
const answersOrdinarily: Script = async (bot) => {
  await bot.think();
  await bot.say('Let me look into that.');
  await bot.use('web_search', 'Searching the web.');
  await bot.use('read_file', 'Reading the notes.');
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

const GREETING = /^\s*(?:hi|hello|hey|good (?:morning|evening))\b/i;

/** What a bot does for a request: the first word that it knows decides. */
export function scriptFor(prompt: string): Script {
  const words = prompt.toLowerCase().match(/[a-z]+/g) ?? [];
  const known = words.find((word) => Object.hasOwn(REPLIES, word));
  if (known) return REPLIES[known]!.script;
  return GREETING.test(prompt)
    ? says(({ name }) => `Hello! ${name} here. What can I do for you?`)
    : answersOrdinarily;
}
