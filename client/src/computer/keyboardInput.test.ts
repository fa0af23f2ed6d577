import type { KeyboardCommand } from './keyboardCommands';
import { createKeyboardInput } from './keyboardInput';

/** The computer's text after a command: what its own keyboard would do. */
function type(text: string, command: KeyboardCommand): string {
  if (command.type === 'text') return text + command.text;
  if (command.type === 'backspace') return [...text].slice(0, -command.count).join('');
  if (command.type === 'key' && command.name === 'Return') return `${text}\n`;
  return text;
}

function keyboard() {
  const commands: KeyboardCommand[] = [];
  const input = createKeyboardInput((command) => commands.push(command));
  input.setActive(true);
  return { input, commands };
}

// What Android reports, in its order; "⌫" is a press of the key.
test.each([
  ['letters, then one less', ['h', 'hi', '⌫', 'h']],
  ['a word being composed loses a letter', ['ni', 'n', '⌫']],
  ['a syllable grows', ['ㅎ', '하', '한', '한ㄱ', '한구', '한국']],
  ['letters become a character', ['n', 'ni', '你', '你好']],
  ['a word is converted, and a key is told that nobody pressed', ['たべもの', '食べ物', '⌫']],
  ['both texts end alike', ['たべる', '食べる']],
  ['a typing error is corrected', ['teh', 'the ']],
  ['a character of two code units', ['a😀', 'a', '⌫', 'ab']],
  ['a pasted text has several lines', ['a', 'a\r\nb\nc']],
])('the computer follows the field: %s', (_, events) => {
  const { input, commands } = keyboard();
  let time = 0;
  for (const event of events) {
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
  // A correction is no key, and another word may follow the edit: neither may reach for a shortcut.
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
])('Ctrl goes with the first key alone: %j becomes %j', (before, after, sent, isHeld) => {
  const { input, commands } = keyboard();
  input.changeText(before);
  commands.length = 0;
  input.control.set(true);
  input.changeText(after);
  expect(commands).toEqual(sent);
  expect(input.control.getSnapshot()).toBe(isHeld);
});
