/*
 * Replays timed recognition results against a text of the bot and checks which words are left as
 * the user's. Each row gets a new voice, which starts without having heard the bot, so only the
 * row's own results can reveal an echo. Times count from the end of the speech, and negative ones
 * fall into it. The fake clock drives both the word times and the end of the speech.
 */
import { createOwnVoice } from './ownVoice';

beforeEach(() => void jest.useFakeTimers());

/**
 * A refusal can repeat the end of this question: "don't order it". Removing words by their text
 * alone would lose it or reverse its meaning.
 */
const ORDER = 'It costs twenty five euros. Shall I order it?';
const PLAN = 'Shall I write a short plan for the summer party?';

/** Each text was recognized so many milliseconds after the end of the bot's speech, or before it. */
type Results = [ms: number, text: string][];

// Each result holds the whole text so far. Known words keep their time, and new ones are dated
// back by 130 ms each. In the quick "no" row, eight words were heard during the speech and are
// echo. At 800 ms, "summer", "party" and "no" get 540, 670 and 800. The first two complete the
// bot's text, so "no" remains. In the row that is too late, "or" gets 4500 - 3 * 130 = 4110, past
// the 3000 ms limit for an echo.
test.each<[title: string, said: string, results: Results, sent: string]>([
  ['a refusal on earphones', ORDER, [[400, "don't order it"]], "don't order it"],
  ['a Chinese refusal on earphones', '要不要买？', [[400, '不要买']], '不要买'],
  ['an answer on earphones in the words of the question', 'Yes or no?', [[400, 'No']], 'No'],
  [
    'an answer on earphones that begins early',
    ORDER,
    [
      [-200, 'no'],
      [500, 'no later'],
    ],
    'no later',
  ],
  [
    'a refusal after an echo whose number becomes digits',
    ORDER,
    [
      [-900, 'it costs twenty five euros'],
      [400, 'it costs twenty five euros shall I order it'],
      [1500, "it costs 25 euros shall I order it don't order it"],
    ],
    "don't order it",
  ],
  [
    'a refusal after an echo whose digits become words',
    ORDER,
    [
      [-900, 'it costs 25 euros'],
      [400, 'it costs 25 euros shall I order it'],
      [1500, "it costs twenty five euros shall I order it don't order it"],
    ],
    "don't order it",
  ],
  [
    'a contraction that begins with the next word of the bot',
    'Tell me what I should do.',
    [
      [-200, 'tell me what I'],
      [800, "tell me what I should don't order it"],
    ],
    "don't order it",
  ],
  [
    'a refusal on earphones that begins early, in a word of the bot',
    "I don't know the sender. Should I pay the invoice?",
    [
      [-100, "don't"],
      [700, "don't pay it yet please"],
    ],
    "don't pay it yet please",
  ],
  [
    'an answer that could be the end of the question, but is too late for it',
    'Do you want the red one or the blue one?',
    [
      [-900, 'do you want the red one'],
      [4500, 'do you want the red one or the blue one'],
    ],
    'or the blue one',
  ],
  [
    'a short message with a contraction',
    "That's it.",
    [
      [200, "that's"],
      [500, "that's it"],
    ],
    '',
  ],
  [
    'an echo that is spelled differently',
    'OK. You meet Anna at 2:30 PM.',
    [
      [-300, 'okay you meet Anna'],
      [600, 'okay you meet Anna at 2:30 p.m.'],
    ],
    '',
  ],
  [
    'a Chinese refusal of which only the final result is recognized',
    '一共二十五块，要不要买？',
    [[2400, '不要买因为我们家里还有很多很多呢']],
    '不要买因为我们家里还有很多很多呢',
  ],
  [
    'a quick Chinese refusal that may be the end of the question',
    '一共二十五块，要不要买？',
    [
      [-300, '一共二十五块'],
      [400, '一共二十五块要不要买'],
      [800, '一共二十五块要不要买不要买'],
    ],
    '',
  ],
  [
    'a quick "don\'t" after a question that ends in "not"',
    'Shall I order it or not?',
    [
      [-200, 'shall I order it'],
      [300, 'shall I order it or not'],
      [800, "shall I order it or not don't"],
    ],
    "don't",
  ],
  [
    'an answer that begins during the question',
    PLAN,
    [
      [-100, 'shall I write a short plan for the yes'],
      [900, 'shall I write a short plan for the yes but make it long'],
    ],
    'yes but make it long',
  ],
  [
    'an answer after an echo and a pause',
    'Tuesday or Friday?',
    [
      [-100, 'tuesday'],
      [500, 'tuesday or friday'],
      [1800, 'tuesday or friday friday please'],
    ],
    'friday please',
  ],
  [
    'a quick "no" after the echo of the last word',
    PLAN,
    [
      [-100, 'shall I write a short plan for the'],
      [800, 'shall I write a short plan for the summer party no'],
    ],
    'no',
  ],
  [
    'an echo with a misheard end',
    PLAN,
    [
      [-100, 'shall I write a short plan for the'],
      [600, 'shall I write a short plan for the summer partly'],
    ],
    '',
  ],
  [
    'an echo whose last word is recognized as two',
    'Soll ich weitermachen?',
    [
      [-300, 'soll ich'],
      [300, 'soll ich weiter'],
      [600, 'soll ich weiter machen'],
    ],
    '',
  ],
  [
    'an echo whose last words arrive late',
    PLAN,
    [
      [-100, 'shall I write a short plan for'],
      [1100, 'shall I write a short plan for the summer party'],
    ],
    '',
  ],
])('%s', (_title, said, results, sent) => {
  const voice = createOwnVoice();
  voice.beginTurn();
  const end = voice.beginSaying(said);
  let now = -5000;
  // The added entry is not heard. It moves the clock to nine seconds, to show that waiting alone
  // does not change the outcome. Results must be in ascending order, as the clock cannot go back.
  for (const [ms, text] of [...results, [9000, ''] as const]) {
    // The speech has to end at exactly 0, before the first later result is heard. This runs once,
    // because `now` is not negative afterwards.
    if (now < 0 && ms >= 0) {
      jest.advanceTimersByTime(-now);
      now = 0;
      end();
    }
    jest.advanceTimersByTime(ms - now);
    now = ms;
    if (text) voice.hear(text);
  }
  // An empty expectation means that nothing counts as an answer, even if words remain. After the
  // quick Chinese refusal, the last three characters are left, but they may be the question's own
  // end.
  expect(voice.hasSpoken() ? voice.text() : '').toBe(sent);
});
