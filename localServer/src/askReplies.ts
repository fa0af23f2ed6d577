import { asks, type Reply, says } from './scripts';

const unlessDismissed = (text: string) => (answer: string) =>
  says(answer === 'dismissed' ? 'All right, I go on without it.' : text);

/** Questions of every kind. */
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
};
