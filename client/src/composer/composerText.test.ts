/*
 * Runs the composer's state functions through simulated edits and compares the results in a
 * compact notation. `read` turns a marked line into a state, `edit` applies one key to it as two
 * reports, and `write` turns the state back into a line. Each state feeds the next step, so a
 * selected mention or a forced caret carries over between keys. Later tests call the functions
 * directly, to check picked mentions, slash queries, inserted texts and dictation.
 */
import {
  type ComposerText,
  composerText,
  emptiedComposerText,
  slashQueryOf,
  withInsertedText,
  withPickedMention,
  withReply,
  withSelection,
  withTypedText,
} from './composerText';
import { withDictated } from './dictatedText';
import type { ComposerMention, ComposerMentionBinding } from './mentionBindings';

const mentionOf = (name: string): ComposerMention => ({ kind: 'bot', id: name, name });
const targets = ['Ana', 'Ann', 'Ana Bel', 'Bo'].map(mentionOf);

/** Parses "hi [@Ana]|", where brackets mark a mention, and "|" the caret. */
function read(marked: string): ComposerText {
  const bindings: ComposerMentionBinding[] = [];
  let text = '';
  let caret = 0;
  let open = 0;
  for (const sign of marked) {
    if (sign === '|') caret = text.length;
    else if (sign === '[') open = text.length;
    else if (sign === ']')
      bindings.push({ start: open, end: text.length, mention: mentionOf(text.slice(open + 1)) });
    else text += sign;
  }
  // A new state has its caret at the end and no reported selections. This report places the caret
  // and sets the mention query, as a real field would.
  return withSelection(composerText(text, bindings), { start: caret, end: caret }, targets);
}

/** Formats the state in the same notation, with the selected mention in braces. */
function write({ text, bindings, selection, selectedMention }: ComposerText): string {
  const marks = bindings.flatMap(({ start, end }) =>
    start === selectedMention
      ? [
          { at: start, mark: '{' },
          { at: end, mark: '}' },
        ]
      : [
          { at: start, mark: '[' },
          { at: end, mark: ']' },
        ],
  );
  return [...marks, { at: selection.end, mark: '|' }]
    .sort((a, b) => b.at - a.at || '[{|]}'.indexOf(a.mark) - '[{|]}'.indexOf(b.mark))
    .reduce((line, { at, mark }) => line.slice(0, at) + mark + line.slice(at), text);
}

const BACKSPACE = -1;
const DELETE = 1;

/** Simulates a text field, which reports the text first and then the selection. */
function edit(state: ComposerText, key: string | number): ComposerText {
  const { start, end } = state.selection;
  // Backspace needs a caret that isn't at 0, since a slice up to -1 would keep almost the whole
  // text.
  const before = state.text.slice(0, key === BACKSPACE ? start - 1 : start);
  const typed = typeof key === 'string' ? key : '';
  const after = state.text.slice(key === DELETE ? end + 1 : end);
  const caret = before.length + typed.length;
  const changed = withTypedText(state, before + typed + after, targets);
  return withSelection(changed, { start: caret, end: caret }, targets);
}

test.each<[string, string, (string | number)[], string]>([
  ['a letter after a mention unbinds it', 'hi [@Ana]|', ['x'], 'hi @Anax|'],
  ['a space after it does not', 'hi [@Ana]|', [' '], 'hi [@Ana] |'],
  ['a letter before its "@" unbinds it', 'x |[@Ana]', ['y'], 'x y|@Ana'],
  ['it moves with the text before it', '|x [@Ana]', ['yy'], 'yy|x [@Ana]'],
  ['the same name pasted before it is no mention', '|[@Bo]', ['@Bo '], '@Bo |[@Bo]'],
  ['a letter inside unbinds it, even if it equals the next one', '[@An|n]', ['n'], '@Ann|n'],
  ['deleting its first letter deletes the mention', 'hi |[@Ana] there', [DELETE], 'hi | there'],
  ['deleting a letter inside deletes the mention', 'hi [@A|na] there', [BACKSPACE], 'hi | there'],
  ['backspace after it selects it', 'hi [@Ana]|', [BACKSPACE], 'hi {@Ana}|'],
  ['backspace after its space does, too', 'hi [@Ana] |', [BACKSPACE], 'hi {@Ana} |'],
  ['a second backspace deletes it', 'hi [@Ana] |', [BACKSPACE, BACKSPACE], 'hi |'],
  ['and keeps other mentions', '[@Bo] [@Ana]| [@Bo]', [BACKSPACE, BACKSPACE], '[@Bo] |[@Bo]'],
  ['typing deselects it', 'hi [@Ana] |', [BACKSPACE, 'x'], 'hi [@Ana] x|'],
  ['backspace elsewhere deletes a letter', 'hi [@Ana] you|', [BACKSPACE], 'hi [@Ana] yo|'],
])('%s', (_, before, keys, after) => {
  // Each key starts from the state that the composer settled on, not from what the field reported.
  // This is why the second backspace finds the mention selected and removes it together with its
  // space.
  expect(write(keys.reduce(edit, read(before)))).toBe(after);
});

test('moving the caret away deselects a mention', () => {
  const selected = edit(read('hi [@Ana] |'), BACKSPACE);
  // The field applies the forced selection, and reports it.
  const settled = withSelection(selected, { start: 8, end: 8 }, targets);
  // The mention covers 3 to 7 and a space follows, so a caret at 8 still counts as directly after
  // it. A caret at 1 lies before it and deselects it.
  expect(write(settled)).toBe('hi {@Ana} |');
  expect(settled.forcedSelection).toBeUndefined();
  expect(write(withSelection(settled, { start: 1, end: 1 }, targets))).toBe('h|i [@Ana] ');
});

test('offers mentions while a name is typed, but not after a picked one', () => {
  const typing = edit(read('hi |'), '@an');
  expect(typing.mentionQuery).toEqual({ start: 3, end: 6, query: 'an' });
  const picked = withPickedMention(typing, mentionOf('Ana'));
  expect(write(picked)).toBe('hi [@Ana] |');
  expect(picked.forcedSelection).toEqual({ start: 8, end: 8 });

  // No space is added before the comma, so the caret ends directly after the name. That position
  // would open the list again if it weren't suppressed.
  const atEnd = withPickedMention(edit(read('|, ok'), '@an'), mentionOf('Ana'));
  expect(write(atEnd)).toBe('[@Ana]|, ok');
  const reported = withSelection(atEnd, { start: 4, end: 4 }, targets);
  expect(reported.mentionQuery).toBeUndefined();
  const back = withSelection(reported, { start: 2, end: 2 }, targets);
  // Leaving the suppressed position lifts the suppression. The range covers the whole mention, so
  // a new pick replaces all of it, while the query is just the part before the caret.
  expect(back.mentionQuery).toEqual({ start: 0, end: 4, query: 'A' });
});

// Spaces are added on both sides where words would touch, but not after the full-width comma or
// before "!".
test.each([
  ['麻烦|', '@小', '麻烦 [@小明] |'],
  ['麻烦|帮忙', '@小', '麻烦 [@小明] |帮忙'],
  ['你好，|', '@', '你好，[@小明] |'],
  ['hi |!', '@', 'hi [@小明]|!'],
])('a mention picked in %j after %j is separated from other words', (before, typed, after) => {
  expect(write(withPickedMention(edit(read(before), typed), mentionOf('小明')))).toBe(after);
});

const skill = {
  id: 'pdf',
  name: 'pdf',
  description: '',
  source: 'user' as const,
  readOnly: false,
};
test.each([
  ['/', ''],
  ['/set up', 'set up'],
  ['hi /', undefined],
  ['/set\n', undefined],
])('the slash query of %j is %j', (text, query) => {
  expect(slashQueryOf(composerText(text))).toBe(query);
  // A picked skill stays in the state while text is typed, so a new "/" doesn't open the list
  // again.
  expect(
    slashQueryOf(withTypedText(emptiedComposerText(composerText('/'), skill), text, [])),
  ).toBeUndefined();
});

test('inserts texts from outside the text field', () => {
  expect(withInsertedText(composerText(''), 'b').text).toBe('b');
  // Between the two reports of an edit.
  const typed = withTypedText(composerText(''), 'a', []);
  const inserted = withSelection(withInsertedText(typed, 'b'), { start: 1, end: 1 }, []);
  expect(write(inserted)).toBe('a|\nb');

  const mentions = [mentionOf('Bo'), { ...mentionOf('Ana'), ranges: [{ start: 7, end: 11 }] }];
  const returned = withInsertedText(read('[@Ana]|'), '@Bo or @Ana', mentions);
  expect(write(returned)).toBe('[@Ana]|\n[@Bo] or [@Ana]');

  // The options for "/" would replace the whole text.
  expect(slashQueryOf(withInsertedText(composerText('/'), 'b'))).toBeUndefined();

  expect(write(withReply(composerText('a  '), 'b'))).toBe('a b|');
  expect(write(withReply(composerText('   '), 'b'))).toBe('b|');
  expect(write(withTypedText(emptiedComposerText(composerText('a')), '', []))).toBe('|');
});

// Dictation rebuilds the text from its base. The first base contains the mention, which survives;
// the second is just "so", so the mention picked later goes.
test('a mention that dictation replaces is dropped', () => {
  expect(write(withDictated(read('[@Ana] |'), '@Ana', 'hi'))).toBe('[@Ana] hi|');
  expect(write(withDictated(read('so [@Ana] |'), 'so', 'I said'))).toBe('so I said|');
});

test.each([
  ['Bring  ', ' the list ', 'Bring the list'],
  ['明日の会議は', '三時からです', '明日の会議は三時からです'],
  ['データ', 'を開く', 'データを開く'],
  ['好的。', '请打开', '好的。请打开'],
  ['请打开', 'Wemblix', '请打开 Wemblix'],
])('after %j, the dictated words %j result in %j', (base, heard, text) =>
  expect(withDictated(composerText(base), base, heard).text).toBe(text),
);
