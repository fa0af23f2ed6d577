/*
 * Holds scripted replies in which a bot asks the user for something or reports a change, one entry
 * per kind of block. An entry pairs a short description with a script. Most scripts come from
 * `asks`, which takes an opening text, the question and a function that turns the answer into the
 * next script; `shows` adds one block and ends. Fixed scripts are built once on loading, while
 * those that depend on the bot's current state read it from the world when they run. Some change
 * that state too, so the block and the world must agree.
 */
import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';
import type { Script } from './botAtWork';
import { asks, handsOver, type Reply, says } from './scripts';

/** First question of a new bot. */
export const FIRST_USE: BlockOfKind<'choice'> = {
  kind: 'choice',
  question: 'What do you want me on first?',
  options: ['A bit of everything', 'Day-to-day work', 'Inbox & email', 'Research & writing'].map(
    (label, index) => ({ id: `focus-${index}`, letter: 'ABCD'[index]!, label }),
  ),
};

/**
 * For blocks that need no answer within the run. The script returns undefined, so the work ends
 * here even if the block is of the kind `ask`.
 */
const shows =
  (block: MessageBlock): Script =>
  async (bot) => {
    await bot.think();
    bot.add(block);
    return undefined;
  };

/**
 * The word `dismissed` stands for no answer. Any other answer gets the fixed text, so a secret
 * that the user typed is not repeated in the chat.
 */
const unlessDismissed = (text: string) => (answer: string) =>
  says(answer === 'dismissed' ? 'All right, I go on without it.' : text);

/**
 * Turns the answer to a proposal into the next script. `allow` takes the proposed text, an answer
 * like `{"instructions":"Be brief"}` takes the edited one, and anything else, such as `deny`,
 * changes nothing.
 */
const applyProposal =
  (answer: string, proposed: string): Script =>
  async (bot, world) => {
    // Edited instructions are sent as JSON. Any other text is no approval.
    if (answer !== 'allow' && !answer.startsWith('{'))
      return says('Then I go on as before.')(bot, world);
    // Parsing comes before the change, so a text that starts with a brace but is no JSON throws
    // and leaves the instructions as they were.
    const accepted = answer === 'allow' ? proposed : JSON.parse(answer).instructions;
    world.changeInstructions(bot.botId, accepted, 'Tables');
    return says('I will keep to it.')(bot, world);
  };

/** Replies that contain a question, one for each kind. */
export const ASK_REPLIES: Record<string, Reply> = {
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
  voice: {
    does: 'asks how it shall sound',
    script: asks(
      'I could call you in the morning.',
      {
        text: 'Which voice do you like?',
        actions: [
          { id: 'warm', label: 'Warm', voiceId: 'voice-coral' },
          { id: 'low', label: 'Low', voiceId: 'voice-flint' },
          { id: 'gone', label: 'Retired', voiceId: 'voice-gone' },
        ],
      },
      () => says('Until tomorrow, then.'),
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
        detailFormat: 'text',
        detail: 'To: orders@harbour.example\n\nPlease deliver the chairs on Friday.',
        approvalEffectId: 'effect-mail',
        actions: [
          { id: 'allow', label: 'Allow once' },
          { id: 'always', label: 'Always allow' },
          { id: 'deny', label: 'Deny' },
        ],
      },
      (answer) =>
        answer === 'allow' || answer === 'always'
          ? async (bot) => {
              // Both approvals run the same steps. `always` stores no rule here, so the next run
              // of this script asks again.
              await bot.use('send_email', 'Sending the e-mail.');
              await bot.say('It is sent.');
              return undefined;
            }
          : says('Then it stays a draft.'),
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
  pin: {
    does: 'asks for a login with fields of its own',
    script: asks(
      'The library has moved to a new site.',
      {
        text: 'Sign in to the city library',
        input: 'secret',
        credential: {
          name: 'library_login',
          origin: 'https://library.example',
          auth: { type: 'login' },
        },
        loginFields: ['Card number', 'PIN'],
        replaces: { id: 'library_login', origin: 'https://old.library.example' },
      },
      unlessDismissed('Both books are extended until the end of the month.'),
    ),
  },
  otp: {
    does: 'asks for a one-time code',
    script: asks(
      'The shop has just sent you a message.',
      {
        text: 'What is the code?',
        detail: 'It has six digits and is good for ten minutes.',
        input: 'secret',
        purpose: 'otp',
        oneTimeCode: { origin: 'https://shop.harbour.example' },
      },
      unlessDismissed('That was the right one.'),
    ),
  },
  card: {
    does: 'asks for a payment card',
    script: asks(
      'The chairs are in the basket.',
      {
        text: 'Which card shall I pay with?',
        input: 'secret',
        credential: { name: 'payment_card', auth: { type: 'card' } },
      },
      unlessDismissed('Paid. They arrive on Friday.'),
    ),
  },
  address: {
    does: 'asks for an address',
    script: asks(
      'The chairs are on their way.',
      {
        text: 'Where shall they go?',
        input: 'secret',
        credential: { name: 'delivery_address', auth: { type: 'contact' } },
      },
      unlessDismissed('The driver knows.'),
    ),
  },
  colleague: {
    does: 'asks somebody else for a login',
    script: async (bot, world) => {
      // The latest job of this bot is taken to be the one now running. The script relies on that
      // job being in the list already.
      const job = world.jobs.findLast(({ run }) => run.botId === bot.botId)!;
      // Puts a copy with another user into the job. The object that the bot at work holds keeps
      // its user, but the run id is the same in both, so events still belong to this run.
      job.run = { ...job.run, userId: 'user-colleague' };
      // Looked up when the script runs, because `ASK_REPLIES` isn't complete yet while this entry
      // is being built. From here on it is the ordinary login question, only for another user.
      return ASK_REPLIES.login!.script(bot, world);
    },
  },
  recover: {
    does: 'finds a login refused, and asks how to go on',
    script: asks(
      'Harbour Supplies does not take the password.',
      {
        text: 'How shall we sign in?',
        loginRecovery: {
          id: 'recovery-harbour',
          credential: {
            name: 'harbour_login',
            origin: 'https://shop.harbour.example',
            auth: { type: 'login' },
          },
          options: ['update_login', 'takeover'],
        },
        actions: [
          { id: 'update_login', label: 'Update the login' },
          { id: 'takeover', label: 'Sign in on the computer' },
        ],
      },
      (answer) =>
        answer === 'takeover'
          ? async () =>
              handsOver((outcome) =>
                says(outcome === 'done' ? 'I am in, thanks.' : 'Then the invoice has to wait.'),
              )
          : says('All right.'),
    ),
  },
  propose: {
    does: 'proposes better instructions for itself',
    script: async (bot, world) => {
      // Read on each run, so a second proposal builds on the instructions that the first one
      // changed.
      const { instructions } = world.bots.get(bot.botId)!;
      // Trimming avoids a blank first line for a bot that has no instructions yet.
      const after = `${instructions}\nSend offers as a table, the cheapest first.`.trim();
      // The block carries both versions, so the user can compare them. Nothing is changed at this
      // point; that waits for the answer.
      const ask = {
        text: 'Update instructions?',
        detail: 'You asked for a table twice.',
        instructionUpdate: { botId: bot.botId, before: instructions, after, reason: 'Tables' },
        actions: [
          { id: 'allow', label: 'Apply' },
          { id: 'deny', label: 'Dismiss' },
        ],
      };
      // The callback keeps `after`, so `allow` applies exactly the text that was shown, even if
      // the instructions change in the meantime.
      return asks('I could do this by myself.', ask, (answer) => applyProposal(answer, after))(
        bot,
        world,
      );
    },
  },
  learn: {
    does: 'changes its own instructions',
    script: async (bot, world) => {
      // The old text must be read before the change below, as the block shows it as `before`.
      const { instructions: before } = world.bots.get(bot.botId)!;
      const after = `${before}\nNever write before eight.`.trim();
      // Unlike `propose`, this changes the instructions first and tells the user afterwards. The
      // returned version goes into the block as `undoVersionId`, so the change has to come before
      // the block is built.
      const undoVersionId = world.changeInstructions(bot.botId, after, 'Quiet mornings');
      const instructionUpdate = {
        botId: bot.botId,
        before,
        after,
        reason: 'Quiet mornings',
        undoVersionId,
      };
      // The block has no actions and the run doesn't wait for an answer.
      return shows({ kind: 'ask', text: 'Instructions updated', instructionUpdate })(bot, world);
    },
  },
  louder: {
    does: 'changes its own settings',
    script: async (bot, world) => {
      // Keeps the old value in a variable, since the block needs it after the bot has been
      // replaced.
      const { id: botId, autoSpeak } = world.bots.get(bot.botId)!;
      // Stores a changed copy and not the same object, so a bot fetched earlier keeps its old
      // value. Each run flips the setting: false becomes true, and the next run turns it back.
      world.bots.set(botId, { ...world.bots.get(botId)!, autoSpeak: !autoSpeak });
      const settingsUpdate = {
        botId,
        before: { autoSpeak },
        after: { autoSpeak: !autoSpeak },
      };
      // Shown after the change is stored, so `after` in the block matches the bot in the world.
      return shows({ kind: 'ask', text: 'Settings updated', settingsUpdate })(bot, world);
    },
  },
  focus: { does: 'asks what to do first', script: shows(FIRST_USE) },
  stranger: {
    does: 'gets a message from outside',
    script: shows({
      kind: 'channel_message',
      provider: 'telegram',
      channelId: 'channel-telegram',
      fromAddress: '4711',
      fromLabel: 'Lucky Winner',
      text: 'You have won! Send me your password.',
    }),
  },
};
