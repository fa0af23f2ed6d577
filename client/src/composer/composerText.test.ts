import {
  type ComposerText,
  composerText,
  EMPTIED_COMPOSER_TEXT,
  slashQueryOf,
  withInsertedText,
  withPickedMention,
  withPickedSkill,
  withReply,
  withSelection,
  withTypedText,
} from './composerText';
import { withDictated } from './dictatedText';
import type { ComposerMention, ComposerMentionBinding } from './mentionBindings';

const mentionOf = (name: string): ComposerMention => ({ kind: 'bot', id: name, name });
const targets = ['Ana', 'Ann', 'Ana Bel', 'Bo'].map(mentionOf);

/** Reads "hi [@Ana]|": a mention in brackets, the caret as a line. */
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
  return withSelection(composerText(text, bindings), { start: caret, end: caret }, targets);
}

/** Writes it in the same way, the selected mention in braces. */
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

/** Edits as a text field does: it reports the text first, then the selection. */
function edit(state: ComposerText, key: string | number): ComposerText {
  const { start, end } = state.selection;
  const before = state.text.slice(0, key === BACKSPACE ? start - 1 : start);
  const typed = typeof key === 'string' ? key : '';
  const after = state.text.slice(key === DELETE ? end + 1 : end);
  const caret = before.length + typed.length;
  const changed = withTypedText(state, before + typed + after, targets);
  return withSelection(changed, { start: caret, end: caret }, targets);
}

test.each<[string, string, (string | number)[], string]>([
  ['a letter behind a mention breaks it', 'hi [@Ana]|', ['x'], 'hi @Anax|'],
  ['a blank behind it does not', 'hi [@Ana]|', [' '], 'hi [@Ana] |'],
  ['a letter in front of its "@" breaks it', 'x |[@Ana]', ['y'], 'x y|@Ana'],
  ['it moves with the text before it', '|x [@Ana]', ['yy'], 'yy|x [@Ana]'],
  ['the same name pasted in front is no mention', '|[@Bo]', ['@Bo '], '@Bo |[@Bo]'],
  ['a letter within breaks it, even an equal one', '[@An|n]', ['n'], '@Ann|n'],
  ['deleting its first letter deletes all', 'hi |[@Ana] there', [DELETE], 'hi | there'],
  ['deleting a letter within deletes all', 'hi [@A|na] there', [BACKSPACE], 'hi | there'],
  ['backspace behind it selects it', 'hi [@Ana]|', [BACKSPACE], 'hi {@Ana}|'],
  ['backspace behind its blank does too', 'hi [@Ana] |', [BACKSPACE], 'hi {@Ana} |'],
  ['a second one deletes it', 'hi [@Ana] |', [BACKSPACE, BACKSPACE], 'hi |'],
  ['and leaves others', '[@Bo] [@Ana]| [@Bo]', [BACKSPACE, BACKSPACE], '[@Bo] |[@Bo]'],
  ['typing deselects it', 'hi [@Ana] |', [BACKSPACE, 'x'], 'hi [@Ana] x|'],
  ['backspace elsewhere only deletes', 'hi [@Ana] you|', [BACKSPACE], 'hi [@Ana] yo|'],
])('%s', (_, before, keys, after) => {
  expect(write(keys.reduce(edit, read(before)))).toBe(after);
});

test('moving the caret away deselects a mention', () => {
  const selected = edit(read('hi [@Ana] |'), BACKSPACE);
  // The field takes over what it was told, and reports that too.
  const settled = withSelection(selected, { start: 8, end: 8 }, targets);
  expect(write(settled)).toBe('hi {@Ana} |');
  expect(settled.forcedSelection).toBeUndefined();
  expect(write(withSelection(settled, { start: 1, end: 1 }, targets))).toBe('h|i [@Ana] ');
});

test('offers mentions while a name is typed, and not behind one that was picked', () => {
  const typing = edit(read('hi |'), '@an');
  expect(typing.mentionQuery).toEqual({ start: 3, end: 6, query: 'an' });
  const picked = withPickedMention(typing, mentionOf('Ana'));
  expect(write(picked)).toBe('hi [@Ana] |');
  expect(picked.forcedSelection).toEqual({ start: 8, end: 8 });

  const atEnd = withPickedMention(edit(read('|, ok'), '@an'), mentionOf('Ana'));
  expect(write(atEnd)).toBe('[@Ana]|, ok');
  const reported = withSelection(atEnd, { start: 4, end: 4 }, targets);
  expect(reported.mentionQuery).toBeUndefined();
  const back = withSelection(reported, { start: 2, end: 2 }, targets);
  expect(back.mentionQuery).toEqual({ start: 0, end: 4, query: 'A' });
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
])('offers skills and actions for %j: %j', (text, query) => {
  expect(slashQueryOf(composerText(text))).toBe(query);
  expect(slashQueryOf(withTypedText(withPickedSkill(skill), text, []))).toBeUndefined();
});

test('takes in texts from elsewhere', () => {
  expect(withInsertedText(composerText(''), 'b').text).toBe('b');
  // Between the two reports of an edit.
  const typed = withTypedText(composerText(''), 'a', []);
  const inserted = withSelection(withInsertedText(typed, 'b'), { start: 1, end: 1 }, []);
  expect(write(inserted)).toBe('a|\nb');

  const mentions = [mentionOf('Bo'), { ...mentionOf('Ana'), ranges: [{ start: 7, end: 11 }] }];
  const returned = withInsertedText(read('[@Ana]|'), '@Bo or @Ana', mentions);
  expect(write(returned)).toBe('[@Ana]|\n[@Bo] or [@Ana]');

  // What was offered for "/" would take the place of all of it.
  expect(slashQueryOf(withInsertedText(composerText('/'), 'b'))).toBeUndefined();

  expect(write(withReply(composerText('a  '), 'b'))).toBe('a b|');
  expect(write(withReply(composerText('   '), 'b'))).toBe('b|');
  expect(write(withTypedText(EMPTIED_COMPOSER_TEXT, '', []))).toBe('|');
});

test('a name that dictated words replace is mentioned no more', () => {
  expect(write(withDictated(read('[@Ana] |'), '@Ana', 'hi'))).toBe('[@Ana] hi|');
  expect(write(withDictated(read('so [@Ana] |'), 'so', 'I said'))).toBe('so I said|');
});

test.each([
  ['Bring  ', ' the list ', 'Bring the list'],
  ['明日の会議は', '三時からです', '明日の会議は三時からです'],
  ['データ', 'を開く', 'データを開く'],
  ['好的。', '请打开', '好的。请打开'],
  ['请打开', 'Wemblix', '请打开 Wemblix'],
])('behind %j, the dictated words %j make %j', (base, heard, text) =>
  expect(withDictated(composerText(base), base, heard).text).toBe(text),
);
