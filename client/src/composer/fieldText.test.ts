/*
 * Checks that letters aren't lost or doubled when a field still shows a text that the composer has
 * already replaced. Each case is a list of steps, which `apply` runs in order on an empty
 * composer, and only the final text is compared. Sending, inserting and picking a name each record
 * the replaced text, so a later report can be matched with it.
 */
import {
  type ComposerText,
  composerText,
  emptiedComposerText,
  withInsertedText,
  withPickedMention,
} from './composerText';
import { withFieldSelection, withFieldText } from './fieldText';

type Action = (state: ComposerText) => ComposerText;

const send: Action = (state) => emptiedComposerText(state);
const insert: Action = (state) => withInsertedText(state, 'returned');
const pickAna: Action = (state) => withPickedMention(state, { kind: 'bot', id: 'a', name: 'Ana' });

/** A text or a cursor position reported by the field, or an action of the composer. */
type Step = string | number | Action;

/**
 * Numbers are positions in the field's own text, which can be longer than the composer's: after
 * "ok" is sent, "oka" is reported with caret 3, though the composer holds just "a".
 */
function apply(state: ComposerText, step: Step): ComposerText {
  if (typeof step === 'function') return step(state);
  if (typeof step === 'string') return withFieldText(state, step, []);
  return withFieldSelection(state, { start: step, end: step }, []);
}

// The caret can decide how a report is read. After sending "ok", a caret at 0 shows that the field
// is empty, so "okay" is all new; without it, "oka" adds only "a".
test.each<[string, Step[], string]>([
  ['letters typed before the field is cleared', ['ok', 2, send, 'oka', 3, 'okab', 4], 'ab'],
  ['letters before and after that', ['ok', 2, send, 'oka', 3, 1, 'ab', 2], 'ab'],
  ['a text that begins like the sent one', ['ok', 2, send, 0, 'okay', 4], 'okay'],
  ['the same letter again', ['k', 1, send, 'k', 1], 'k'],
  ['a deleted letter', ['ok', 2, send, 'oka', 3, 'ok', 2], ''],
  [
    'a deleted letter after the first letter of both',
    ['we', 2, send, 'wew', 3, 'wewr', 4, 'wew', 3],
    'w',
  ],
  ['nothing of a sent text that is then deleted', ['Hello', 5, send, 'Hell', 4], ''],
  [
    'nothing of a sent text that dictation corrects',
    ['how are you', 11, send, 'How are you', 11, 'How are you?', 12],
    '',
  ],
  ['dots that are typed after a sent word', ['o', 1, 'ok', 2, send, 'ok.', 3, 'ok..', 4], '..'],
  ['a question mark after a message without text', [send, '?', 1], '?'],
  ['a message that begins with "@"', ['ok', 2, send, 'ok@', 3, 'ok@a', 4], '@a'],
  ['letters after a corrected sent word', ['helo', 4, send, 'helohi', 6, 'hello hi', 8], 'hi'],
  [
    'a second message before the field shows the first letter of it',
    ['ok', 2, send, 'oka', 3, send, 1, 'ab', 2],
    'b',
  ],
  ['letters before a returned message appears', ['a', 1, insert, 'ab', 2], 'ab\nreturned'],
  ['letters after it', ['a', 1, insert, 10, 'a\nreturned!', 11], 'a\nreturned!'],
  ['a letter before a picked name appears', ['@an', 3, pickAna, '@anh', 4], '@Ana h'],
])('keeps %s', (_, steps, text) => {
  expect(steps.reduce(apply, composerText('')).text).toBe(text);
});
