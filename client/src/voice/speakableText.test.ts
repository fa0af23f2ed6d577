/*
 * Pins down how chat markup turns into prose and how that prose is cut into utterances. A table of
 * short texts covers the conversion, a timing test guards its linear running time, and the
 * remaining tests cover sentence ends, joining of short sentences and cuts in long ones. Splitting
 * runs the conversion itself, so these expectations depend on both steps.
 */
import { speakable, toUtterances } from './index';

/**
 * A constant, because backticks inside the template literals below would need escapes.
 */
const FENCE = '```';

test.each([
  ['', ''],
  ['👍 🎉', ''],
  ['# Title\r\nBody\r\n| a | b |\r\n|---|---|\r\n', 'Title. Body. a, b.'],
  ['24. Dezember', '24. Dezember'],
  ['Open _the_ quarterly_report_2024.pdf', 'Open the quarterly_report_2024.pdf'],
  ['Read [the guide](/guide) today', 'Read the guide today'],
  ['Look ![](a.png) here', 'Look. (an image) here'],
  ['Look ![the harbour](a.png)', 'Look. (image: the harbour)'],
  [`Run \`npm test\`, not \`${'x'.repeat(41)}\``, 'Run npm test, not that snippet'],
  [`So:\n${FENCE}ts\nlet a;\n${FENCE}\nDone`, 'So:. (a TypeScript code block). Done'],
  [`Open\n${FENCE}\nnever closed\n# more`, 'Open. (a code block)'],
  ['See <https://a.example/x> or https://b.example', 'See a link or a link'],
  ['**https://a.example/b**: it’s（https://a.example）です', 'a link: it’s（a link）です'],
  ['| Name | Price |\n|---|:-:|\n| Chair | | 12 |', 'Name, Price. Chair, 12'],
  ['- **Otto** _pays_\n- [x] ~~Mira~~', 'Otto pays. Mira'],
  ['2 * 3 * 4 and *so on*', '2 * 3 * 4 and so on'],
  ['1. First\n2. Second\n\n---\n\n> Said', '1. First. 2. Second. Said'],
  ['Edit app/src/voice/speech.ts and /etc, a//b/c.md', 'Edit speech.ts and /etc, a//c.md'],
  ['Saved as ~/output/report.pdf', 'Saved as ~/report.pdf'],
])('%j is spoken as %j', (text, spoken) => expect(speakable(text)).toBe(spoken));

test('malicious texts take about as long as prose', () => {
  // Each text is filled up to about this length, so all times compare equal amounts of input.
  const length = 40_000;
  const time = (piece: string) => {
    const text = piece.repeat(length / piece.length);
    const runs = Array.from({ length: 5 }, () => {
      const start = performance.now();
      speakable(text);
      return performance.now() - start;
    });
    // The fastest of five runs is the one least disturbed by other work, such as garbage
    // collection.
    return Math.min(...runs);
  };
  // The factor and the fixed 300 ms absorb noise. Quadratic time on 40,000 characters would go far
  // beyond them.
  const limit = 5 * time('The room is booked for Thursday. ') + 300;
  const slow = [
    'a',
    '[',
    '![',
    '*a ',
    '_a ',
    '`',
    FENCE,
    '<http://',
    'a/',
    '\n ',
    '- ',
    '~~',
    '|',
    '.',
  ];
  // The piece is part of the compared value, so a failure names it.
  for (const piece of slow) expect([piece, time(piece) < limit]).toEqual([piece, true]);
});

// "Yes." has 4 characters, fewer than the default minimum of 12, and is joined with its neighbor.
// "she said then." has 14 and stands alone.
test.each([
  ['Version 2.5 is out. Try it now, please.', ['Version 2.5 is out.', 'Try it now, please.']],
  ['Yes. I will do that right away.', ['Yes. I will do that right away.']],
  [
    'Ask Dr. Lindholm about it. "Really?" she said then.',
    ['Ask Dr. Lindholm about it. "Really?"', 'she said then.'],
  ],
  [
    '来週の会議は三時からです。資料は前日に印刷します！\n「ありがとうございます。」と彼女は答えました。はい。',
    [
      '来週の会議は三時からです。',
      '資料は前日に印刷します！.',
      '「ありがとうございます。」と彼女は答えました。はい。',
    ],
  ],
  [
    '项目已经推迟到了2026。新的资料会在会议前一天打印好。',
    ['项目已经推迟到了2026。', '新的资料会在会议前一天打印好。'],
  ],
])('splits %j into sentences', (text, utterances) =>
  expect(toUtterances(text)).toEqual(utterances),
);

test('long sentences are split at punctuation or between words, never inside a character', () => {
  const lengths = (text: string) => toUtterances(text).map(({ length }) => length);
  expect(lengths('seven w '.repeat(87).trim())).toEqual([319, 319, 55]);
  expect(toUtterances(`${'a'.repeat(200)}, ${'b'.repeat(200)}`)[0]).toBe(`${'a'.repeat(200)},`);
  // The comma is at index 101, before the middle of the 320 characters. It is still preferred to
  // the spaces around the name, which come earlier.
  const chinese = `在 Wemblix 里${'会'.repeat(90)}，`;
  expect(toUtterances(`${chinese}${'议'.repeat(300)}`)[0]).toBe(chinese);
  // Emoji would be removed before splitting. The letter that replaces them also takes two UTF-16
  // units, so a careless cut could still halve it.
  const family = '👩🏽‍🚀'.replace(/\p{Emoji}/gu, '𝒂');
  const pieces = toUtterances(family.repeat(60));
  expect(pieces.join('')).toBe(speakable(family.repeat(60)));
  for (const piece of pieces) expect(piece).not.toMatch(/^[\uDC00-\uDFFF]|[\uD800-\uDBFF]$/);
  for (const maxChars of [1, 2.5])
    expect(() => toUtterances('Hello', { maxChars })).toThrow(
      'maxChars must be an integer of at least 2',
    );
});
