/*
 * Feeds text changes and backspace presses into a keyboard input and checks the commands that come
 * out. Where the resulting text matters, the commands are replayed onto a string, which must end
 * up equal to the text field. Where the exact keys matter, as with Ctrl or an empty field, the
 * command list itself is compared.
 */
import type { KeyboardCommand } from './keyboardCommands';
import { createKeyboardInput } from './keyboardInput';

/** Applies a command to the text on the computer. */
function type(text: string, command: KeyboardCommand): string {
  if (command.type === 'text') return text + command.text;
  // Spreading splits by code points, the unit of `count`, so one backspace removes a whole 😀.
  if (command.type === 'backspace') return [...text].slice(0, -command.count).join('');
  if (command.type === 'key' && command.name === 'Return') return `${text}\n`;
  return text;
}

function keyboard() {
  const commands: KeyboardCommand[] = [];
  const input = createKeyboardInput((command) => commands.push(command));
  // A new input is inactive and sends nothing until this call.
  input.setActive(true);
  return { input, commands };
}

// Events in the order in which Android reports them; "⌫" is a key press.
test.each([
  ['letters, then a backspace', ['h', 'hi', '⌫', 'h']],
  ['a backspace in a composed word', ['ni', 'n', '⌫']],
  ['a composed syllable', ['ㅎ', '하', '한', '한ㄱ', '한구', '한국']],
  ['letters replaced by a character', ['n', 'ni', '你', '你好']],
  ['a converted word with a reported backspace that nobody pressed', ['たべもの', '食べ物', '⌫']],
  ['a conversion with the same ending', ['たべる', '食べる']],
  ['an autocorrection', ['teh', 'the ']],
  ['a character of two code units', ['a😀', 'a', '⌫', 'ab']],
  ['a pasted text with several lines', ['a', 'a\r\nb\nc']],
])('the text on the computer equals the text field: %s', (_, events) => {
  const { input, commands } = keyboard();
  let time = 0;
  for (const event of events) {
    // Steps of 10 ms stay below the 50 ms window, so a deletion at 20 and a ⌫ at 30 count as one
    // keystroke.
    time += 10;
    if (event === '⌫') input.pressBackspace(time);
    else input.changeText(event, time);
  }
  const wanted = events.findLast((event) => event !== '⌫');
  expect(commands.reduce(type, '')).toBe(wanted?.replace('\r\n', '\n'));
});

test('a backspace in an empty field is sent, and none is sent twice', () => {
  const { input, commands } = keyboard();
  input.pressBackspace(0);
  input.changeText('a', 10);
  input.changeText('', 100);
  // Only 20 ms after the deletion at 100, so it is the same keystroke. The press at 300 finds an
  // empty field and is sent.
  input.pressBackspace(120);
  input.pressBackspace(300);
  const backspace = { type: 'backspace', count: 1 };
  expect(commands).toEqual([backspace, { type: 'text', text: 'a' }, backspace, backspace]);
});

const control = true;
test.each([
  [
    '',
    'cd',
    [
      { type: 'char', text: 'c', control },
      { type: 'text', text: 'd' },
    ],
    false,
  ],
  ['', '\n', [{ type: 'key', name: 'Return', control }], false],
  [
    'abc',
    '',
    [
      { type: 'key', name: 'Backspace', control },
      { type: 'backspace', count: 2 },
    ],
    false,
  ],
  // Neither an autocorrection nor an edit before another word may trigger a shortcut.
  [
    'teh',
    'the ',
    [
      { type: 'backspace', count: 2 },
      { type: 'text', text: 'he ' },
    ],
    true,
  ],
  ['teh cat', 'the cat', [], true],
])('Ctrl applies to the first key only: %j becomes %j', (before, after, sent, isHeld) => {
  const { input, commands } = keyboard();
  input.changeText(before);
  commands.length = 0;
  // Ctrl is set only after `before` was typed, whose first key would otherwise use it up.
  input.control.set(true);
  input.changeText(after);
  expect(commands).toEqual(sent);
  expect(input.control.getSnapshot()).toBe(isHeld);
});
