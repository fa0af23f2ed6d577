/*
 * Answers the bot's questions on the conversation screen while responses get lost, requests fail
 * or another device answers first. `askFor` lets a second client trigger a question, the table
 * `questions` says how to answer each kind, and the tests compare the card with the blocks stored
 * on the server. Other tests follow typed text and secrets through closing, saving and logging. A
 * later table takes entries of `questions` by position, so their order matters.
 */
import { cleanup, fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { AskBlock } from '@wemblix/schema/thread';
import { router } from 'expo-router';

import { type LocalServer, signedInClient, type TestClient } from '../../../../localServer/src';
import { reportMobileError } from '../../monitoring/errorReports';
import { presentAlert } from '../../platform/alertDialog';
import { queryClient } from '../../server/queryCache';
import { deviceTraces } from '../../server/testing/deviceTraces';
import { signedInServer } from '../../server/testing/realServer';
import { clearSessionCaches } from '../../session/sessionHooks';
import { openThread, pause, press } from '../testing/threadOnScreen';

jest.mock('../../platform/nativeModule', () => ({ optionalNativeModule: () => null }));
jest.mock('../../avatars/botAvatar', () => ({ BotAvatar: () => null }));
jest.mock('../../platform/pushNotifications', () =>
  require('../../platform/pushNotifications.web'),
);
// Replaces just the function that sends reports and keeps the rest of the module, so that its
// calls can be searched for secrets.
jest.mock('../../monitoring/errorReports', () => ({
  ...jest.requireActual('../../monitoring/errorReports'),
  reportMobileError: jest.fn(),
}));
jest.mock('../../platform/alertDialog', () => ({ presentAlert: jest.fn(async () => 0) }));

const MIRA = { botId: 'bot-mira' };
/**
 * A distinctive text that the tests can search for in whatever the app shows, logs or stores.
 */
const SECRET = 'pumpkin-4711';

let server: LocalServer;
/**
 * A second signed-in client that stands for another device of the user. Its requests do not pass
 * through the app under test.
 */
let elsewhere: TestClient;
beforeEach(async () => {
  jest.clearAllMocks();
  server = await signedInServer();
  elsewhere = await signedInClient(server);
});
afterEach(async () => {
  await cleanup();
  queryClient.clear();
  await server.stop();
});

/** Makes the bot ask a question, and resolves to its message. */
async function askFor(word: string) {
  // The word chooses the kind of question that the local bot asks. It is sent by the other device,
  // so the app has no part in it.
  const { runId } = await elsewhere.call('threads/send', { ...MIRA, text: word });
  const asking = () =>
    server.world.threads
      .get(MIRA.botId)!
      .messages()
      .findLast((it) => it.runId === runId);
  // The run may not have produced its question yet, so this waits until the run's latest message
  // begins with an `ask` block. The ID is safe to read only after that.
  await waitFor(() => expect(asking()?.blocks[0]?.kind).toBe('ask'));
  return { runId, messageId: asking()!.id };
}
const waitForRequest = (path: string) =>
  waitFor(() => expect(server.requests.map((request) => request.path)).toContain(path));
const type = async (label: string, text: string) => {
  await screen.findByLabelText(label);
  await fireEvent.changeText(screen.getByLabelText(label), text);
};
/**
 * Reads the server's own state and not the screen, so a card that merely looks answered is not
 * counted.
 */
const answered = () =>
  server.world.threads
    .get(MIRA.botId)!
    .messages()
    .flatMap(({ blocks }) => blocks)
    .filter((block): block is AskBlock => block.kind === 'ask' && block.status === 'answered');

/**
 * How to answer each kind of question, what its card then shows, and an equal or similar answer to
 * send from another device.
 */
const questions: [word: string, answer: () => Promise<void>, result: string, elsewhere: string][] =
  [
    [
      'ask',
      async () => {
        await press('Tuesday, 7:10');
        await press('Send answer');
      },
      'Answered: Tuesday, 7:10',
      'early',
    ],
    ['approve', () => press('Allow once'), 'Allowed once', 'allow'],
    [
      'question',
      async () => {
        await type('Type your answer', ' Ada ');
        await press('Send answer');
      },
      'Answered: Ada',
      'Ada',
    ],
    [
      'secret',
      async () => {
        await type('API key', SECRET);
        await press('Save');
      },
      'Saved',
      'another',
    ],
    [
      'login',
      async () => {
        // The fields may still be open from a failed attempt, as this function runs twice in one
        // of the tests. "Add" is pressed only if they are not.
        if (!screen.queryByLabelText('Username')) await press('Add');
        await type('Username', 'ada');
        await type('Password', SECRET);
        await press('Save');
      },
      'Saved',
      '{"username":"ada","password":"another"}',
    ],
  ];

const FAILED = /^Could not (?:submit answer|send answer|reach the server)$/;
/**
 * A failure may be shown on the card or in an alert, depending on the question, so both places are
 * searched.
 */
const hasFailed = () =>
  screen.queryByText(FAILED) !== null ||
  jest.mocked(presentAlert).mock.calls.some(([{ title }]) => FAILED.test(title));

describe.each(questions)('a question to “%s”', (word, answer, result, otherAnswer) => {
  test('is answered even if the response is lost', async () => {
    await askFor(word);
    await openThread();
    // The server stores the answer but the app gets no response. Exactly one answered block must
    // exist in the end, and no error may be shown.
    server.failNext('threads/answer', 'cutAfter');
    await answer();
    await screen.findByText(result);
    await pause(300);
    expect(hasFailed()).toBe(false);
    expect(answered()).toHaveLength(1);
  });

  test('shows no error if it was answered on another device', async () => {
    const { runId, messageId } = await askFor(word);
    // With the subscription held, the app does not hear of the other answer and still offers the
    // question. It finds out when its own answer meets one that already exists.
    const listen = server.hold('threads/subscribe');
    await openThread();
    await waitForRequest('threads/subscribe');
    await elsewhere.call('threads/answer', { ...MIRA, runId, messageId, answer: otherAnswer });
    await answer();
    await screen.findByText(result);
    await pause(300);
    expect(hasFailed()).toBe(false);
    listen();
  });

  test('can be answered again after an error', async () => {
    await askFor(word);
    await openThread();
    // The server's message repeats the secret. Some cards show such a message and others a general
    // error, so either one counts as a failure below.
    const message = `Not ${SECRET}`;
    server.failNext('threads/answer', { status: 400, body: JSON.stringify({ json: { message } }) });
    await answer();
    await waitFor(() => expect(hasFailed() || screen.queryByText(message) !== null).toBe(true));
    expect(answered()).toHaveLength(0);
    // The field keeps the text as it was typed, with its spaces, although the answered card later
    // shows 'Ada' without them.
    if (word === 'question') screen.getByDisplayValue(' Ada ');
    else if (word === 'ask') await press('Tuesday, 7:10');
    await answer();
    await screen.findByText(result);
    expect(answered()).toHaveLength(1);
  });
});

/**
 * The part of the image options that stays the same. The table below adds quality and engine to
 * form the other device's answer.
 */
const planned = { phase: 'plan', brandLogo: { mode: 'omit' }, formats: ['flyer-a4'], versions: 1 };

/** Another device has already given a different answer, which the card shows. */
test.each<[string, () => Promise<void>, object, string]>([
  ['approve', () => press('Deny'), { answer: 'allow' }, 'Allowed once'],
  [
    'images',
    () => press('Deny'),
    { answer: JSON.stringify({ ...planned, quality: 'low', engine: 'auto' }) },
    'Options saved',
  ],
  ['secret', () => press('Dismiss'), { answer: 'another' }, 'Saved'],
  ['login', questions[4]![1], { answer: '', dismiss: true }, 'Dismissed'],
  ['question', questions[2]![1], { answer: 'Otto' }, 'Answered: Otto'],
  ['propose', () => press('Apply'), { answer: 'no, leave it' }, 'Answered: no, leave it'],
])(
  'shows an error if “%s” was answered differently on another device',
  async (word, answer, theirs, result) => {
    const { runId, messageId } = await askFor(word);
    const listen = server.hold('threads/subscribe');
    await openThread();
    await waitForRequest('threads/subscribe');
    await elsewhere.call('threads/answer', { ...MIRA, runId, messageId, ...theirs } as never);
    await answer();
    await screen.findByText(result);
    // The card shows the other device's answer, but the user's own differs and was not accepted.
    // An error has to say so, unlike in the case of equal answers above.
    await waitFor(() => expect(hasFailed()).toBe(true));
    listen();
  },
);

test.each([
  ['one response is', 1],
  ['all responses are', 2],
])('an answer opens the computer even if %s lost', async (_, lost) => {
  // Records the navigation instead of opening the other screen. It is restored at the end, as
  // clearing the mocks before each test would leave it in place.
  const opened = jest.spyOn(router, 'navigate').mockImplementation(() => {});
  const { runId, messageId } = await askFor('recover');
  await openThread();
  for (let count = 0; count < lost; count += 1) server.failNext('threads/answer', 'cutAfter');
  await press('Sign in on the computer');
  await waitFor(() => expect(opened.mock.calls.length).toBeGreaterThan(0));
  // With one lost response the run and the message must still be passed on. If both are lost, the
  // computer has to open all the same, and just the bot is required.
  const takeover = lost > 1 ? {} : { runId, takeover: messageId };
  const params = expect.objectContaining({ ...MIRA, ...takeover });
  expect(opened).toHaveBeenCalledWith({ pathname: '/computer', params });
  opened.mockRestore();
});

test.each([
  ['focus', 'onboarding/choose', 'Inbox & email', 'What do you want me on first?'],
  ['tools', 'mcp/assignments/approve', 'Approve', 'Connected.'],
])('completes a choice for “%s” even if the response is lost', async (word, path, name, result) => {
  await elsewhere.call('threads/send', { ...MIRA, text: word });
  await openThread();
  // These choices use their own procedures instead of 'threads/answer', so the lost response is
  // set up for the path of each row.
  server.failNext(path, 'cutAfter');
  await press(name);
  await waitFor(() =>
    expect(screen.queryByRole('button', { name: /Day-to-day work|Approve/ })).toBeNull(),
  );
  await screen.findByText(result);
  await pause(300);
  expect(presentAlert).not.toHaveBeenCalled();
});

test('shows an alert and the existing choice if another device has chosen first', async () => {
  await elsewhere.call('threads/send', { ...MIRA, text: 'focus' });
  await openThread();
  await screen.findByText('Inbox & email');
  // New subscriptions are held before the current stream is dropped. In the opposite order the app
  // could reconnect in between and learn of the other device's choice too early.
  const listen = server.hold('threads/subscribe');
  server.dropStreams();
  await elsewhere.call('onboarding/choose', { ...MIRA, optionId: 'focus-1' });
  server.failNext('onboarding/choose', { status: 409 });
  await press('Inbox & email');
  // The refused choice must disappear and make room for the one that the other device made, in
  // addition to the alert.
  await waitFor(() => expect(screen.queryByText('Inbox & email')).toBeNull());
  await screen.findByText('Day-to-day work');
  expect(presentAlert).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Could not complete action' }),
  );
  listen();
});

test('accepts an answer that the server has processed, even if the request times out', async () => {
  await askFor('question');
  const listen = server.hold('threads/subscribe');
  await openThread();
  // The server processes the answer but its response stays away until the end of the test. As
  // events are held too, the app has to ask for the outcome after its request times out, hence the
  // long limits.
  const reply = server.holdAnswers('threads/answer');
  await type('Type your answer', 'Ada');
  await press('Send answer');
  await screen.findByText('Answered: Ada', {}, { timeout: 12_000 });
  await pause(300);
  expect(hasFailed()).toBe(false);
  reply();
  listen();
}, 20_000);

test('shows an alert if an answer fails after the conversation was closed', async () => {
  await askFor('question');
  await openThread();
  await type('Type your answer', 'Ada');
  // Keeps the answer on its way while the screen is closed. The outage then makes it fail, and
  // with no card left to show the error, an alert has to do so.
  server.hold('threads/answer');
  await press('Send answer');
  await waitForRequest('threads/answer');
  await screen.unmount();
  await server.leave();
  await waitFor(() => expect(jest.mocked(presentAlert).mock.calls.length).toBeGreaterThan(0));
  expect(presentAlert).toHaveBeenCalledWith(
    expect.objectContaining({
      title: 'Could not send answer',
      message: 'Could not reach the server',
    }),
  );
});

test.each([
  ['question', 'Type your answer', 'Half a thought'],
  ['ask', 'Type your answer', 'Half a thought'],
  ['secret', 'API key', ''],
])('the text typed for a %s after its chat was closed and reopened', async (word, label, kept) => {
  await askFor(word);
  await openThread();
  if (word === 'ask') await press('Other');
  await type(label, 'Half a thought');
  await screen.unmount();
  // Typed text may be kept in memory for the user's return, but it must not be written to the
  // device, even for an ordinary question.
  expect(JSON.stringify(deviceTraces())).not.toContain('Half a thought');
  await openThread();
  // An ordinary answer is still there after reopening, and its field is open without pressing
  // "Other" again. The secret has been dropped and gives an empty field.
  expect((await screen.findByLabelText(label)).props.value).toBe(kept);
  await screen.unmount();
  // Empties what is kept for the session. The unfinished answer must go with it, so that it does
  // not appear in a later session.
  clearSessionCaches();
  await openThread();
  if (word === 'ask') await press('Other');
  expect((await screen.findByLabelText(label)).props.value).toBe('');
});

test.each(['question', 'login'])('a %s of a stopped run cannot be answered', async (word) => {
  await askFor(word);
  await openThread();
  await elsewhere.call('threads/stop', MIRA);
  await screen.findByText('No longer active');
});

test('the saved copy does not show whether a question is still open', async () => {
  await askFor('approve');
  await openThread();
  await screen.findByText('Allow once');
  await pause(700);
  await screen.unmount();
  const answer = server.hold('threads/get');
  await openThread();
  await screen.findByText('Send this e-mail?');
  // Neither the buttons nor the text for an ended question may appear, because the saved copy
  // could be out of date either way. The response decides.
  expect(screen.queryByText('Allow once')).toBeNull();
  expect(screen.queryByText('No longer active')).toBeNull();
  answer();
  await screen.findByText('Allow once');
});

/** The fields and the submit button of each question for a secret. */
const secrets: [word: string, fields: Record<string, string>, send: string][] = [
  ['secret', { 'API key': SECRET }, 'Save'],
  ['otp', { Code: '4711-4711' }, 'Continue'],
  ['login', { Username: 'ada', Password: SECRET }, 'Save'],
  ['card', { 'Card number': '4242424242424242', Expiry: '03/31' }, 'Save'],
];

test('a secret is neither logged, stored nor shown, whether its request fails or succeeds', async () => {
  const lines: unknown[][] = [];
  // Collects what the app writes to the console at any of these levels, instead of printing it, so
  // that it can be searched at the end.
  const silenced = (['debug', 'log', 'info', 'warn', 'error'] as const).map((level) =>
    jest.spyOn(console, level).mockImplementation((...line) => void lines.push(line)),
  );
  const typed = [SECRET, '4711-4711', '4242424242424242'];
  // The refusal repeats the secrets in its message, so showing, logging or reporting that message
  // would fail the test.
  const refusal = { status: 400, body: JSON.stringify({ json: { message: typed.join() } }) };
  await openThread();
  // `count` is the number of questions answered before this one. The first needs more than 0
  // answered blocks and the fourth more than 3.
  for (const [count, [word, fields, send]] of secrets.entries()) {
    await askFor(word);
    if (Object.keys(fields).length > 1) await press('Add');
    // Each question is refused, then cut off, then accepted. The fields are filled in again each
    // time because a secret must not stay in them after an attempt.
    for (const fault of [refusal, 'cutBefore', undefined] as const) {
      if (fault) server.failNext('threads/answer', fault);
      for (const [label, text] of Object.entries(fields)) await type(label, text);
      await press(send);
      if (fault) await waitFor(() => expect(hasFailed()).toBe(true));
      else await waitFor(() => expect(answered().length).toBeGreaterThan(count));
      for (const text of typed) {
        expect(screen.queryByDisplayValue(text)).toBeNull();
        expect(screen.queryByText(text, { exact: false })).toBeNull();
      }
    }
    await waitFor(() => expect(screen.queryByRole('button', { name: send })).toBeNull());
  }
  // The conversation is saved with a delay.
  await pause(1000);
  for (const level of silenced) level.mockRestore();
  // Gathers the places where a secret could remain. Requests to 'threads/answer' are left out, as
  // they have to carry it.
  const places = {
    lines,
    reports: jest.mocked(reportMobileError).mock.calls.map(([error]) => String(error)),
    requests: server.requests.filter(({ path }) => path !== 'threads/answer'),
    alerts: jest.mocked(presentAlert).mock.calls,
    ...deviceTraces(),
  };
  // Compares the place together with the result, so a failure names where the secret was found
  // without printing the content.
  for (const [place, content] of Object.entries(places))
    for (const text of typed)
      expect([place, JSON.stringify(content).includes(text)]).toEqual([place, false]);
}, 20_000);
