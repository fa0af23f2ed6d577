/*
 * Checks four text helpers that work without shared state: renaming a bot in its instructions,
 * spotting a request for a new description, reading routine blocks and comparing instructions. The
 * first two use tables of inputs and expected results. The other two build their inputs in code,
 * because they depend on how blocks or lines are combined.
 */
import { syncBotNameInText } from './botNameInText';
import { ownerRequestedDescriptionChange } from './descriptionRequest';
import { compactInstructionDiffForReview, instructionUpdateDiff } from './instructionDiff';
import { inboundRoutineBlock, inboundRoutinePrompts } from './routineBlocks';

// A row ending in undefined expects the text unchanged, through the default value of the last
// parameter. The name "$& $1" must arrive literally, not as a replacement pattern.
test.each([
  ['Scout', 'Ranger', 'You are Scout.', 'You are Ranger.'],
  ['Scout', 'Ranger', 'my name is **SCOUT**, ask SCOUT', 'my name is **Ranger**, ask RANGER'],
  ['Scout', 'Ranger', 'Scout-bot /Scout notes.Scout Scout.md Scouts', undefined],
  ['scout', 'Ranger', 'Eres scout. A scout walks.', 'Eres Ranger. A scout walks.'],
  ['Max', 'Max Power', 'You are Max. Max helps.', 'You are Max Power. Max Power helps.'],
  ['A+ (x)', '$& $1', 'Nombre actual:  A+ (x)', 'Nombre actual:  $& $1'],
  ['Zoë', 'Zoé', 'Name: Zoë; i am\n zoë', 'Name: Zoé; i am\n Zoé'],
  ['Leader', 'Ann', 'You are Leader', undefined],
  ['X', 'Ann', 'You are X', undefined],
  ['Scout', ' ', 'You are Scout', undefined],
])('renames %s to %s in "%s"', (before, after, text, expected = text) => {
  expect(syncBotNameInText(text, before, after)).toBe(expected);
});

test.each([
  ['role: translator', true],
  ['Hi,  descripción = viajes', true],
  ['please change your bio to something shorter', true],
  ['Cámbiale el papel', true],
  ['your role from now on is cook', true],
  ['She is a role model', false],
  ['Change the lamp. The role stays', false],
  ['What a parole: nothing', false],
  ['', false],
])('"%s" requests a new description: %s', (message, expected) => {
  expect(ownerRequestedDescriptionChange(message)).toBe(expected);
});

test('parses the routine blocks at the start of a message', () => {
  const short = { name: 'News', prompt: ' Read the news ' };
  const long = { name: 'News', prompt: 'Read the news\nand the weather' };
  const other = { name: 'Mail', prompt: 'Sort it' };
  const routines = [short, long, other];
  // The short block plus its line break is a prefix of the long one, so this order shows that the
  // longer match is tried first.
  const message = [other, long, short].map(inboundRoutineBlock).join('\n');
  expect(inboundRoutinePrompts(`${message}\nThanks`, routines)).toEqual([
    ...['Sort it', 'Read the news\nand the weather', 'Read the news'],
  ]);
  // A block counts only when a line break follows it, and here the message ends with the prompt.
  expect(inboundRoutinePrompts(inboundRoutineBlock(other), routines)).toEqual([]);
  expect(inboundRoutinePrompts(`Please ${message}`, routines)).toEqual([]);
});

test('compares instructions line by line', () => {
  const summary = (previous: string, next: string) => {
    const { unchangedLines, removed, added } = compactInstructionDiffForReview(previous, next);
    return [unchangedLines, removed.join(), added.join()];
  };
  expect(summary('a\r\nb\nc', 'a\nb\nc')).toEqual([3, '', '']);
  expect(summary('', 'a\nb\nc')).toEqual([0, '', 'a,b,c']);
  expect(summary('a\na', 'a')).toEqual([1, 'a', '']);
  // The shared x and y are trimmed off first. Aligning a, b, c with b, d, c, z then keeps b and c,
  // which makes four unchanged lines.
  expect(summary('x\na\nb\nc\ny', 'x\nb\nd\nc\nz\ny')).toEqual([4, 'a', 'd,z']);
  expect(summary('a\nb', 'b\na')).toEqual([1, 'a', 'a']);

  const lines = (count: number, own: string) =>
    [own, ...Array.from({ length: count - 2 }, (_, index) => index), own].join('\n');
  // The differing first and last lines prevent trimming. 200 by 200 lines is exactly 40,000 cells
  // and is still aligned, while 200 by 201 exceeds the limit and reports nothing unchanged.
  expect(summary(lines(200, 'old'), lines(200, 'new'))).toEqual([198, 'old,old', 'new,new']);
  expect(summary(lines(200, 'old'), lines(201, 'new'))[0]).toBe(0);

  expect(instructionUpdateDiff(' \n', 'New')).toBe('New');
  expect(instructionUpdateDiff('a\nb', 'c')).toBe('- a\n- b\n+ c');
});
