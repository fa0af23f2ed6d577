/*
 * Covers the helpers around a bot's computer: upload names and limits, shell commands, screen
 * leases, change detection, recorded demonstrations and input mapping. Nearly all of them are
 * plain functions called with literal values. Recordings are built from short event helpers and go
 * through the whole playbook builder, so the expected steps also show how neighbouring events are
 * merged.
 */
import type { TeachRecordingEvent } from '@wemblix/schema/skills';
import { base64OfBytes } from '../../src/text';
import { computerInputForDomKey, mapTeachPointer, teachCaptureKey } from './inputMapping';
import { boundedSandboxCommandTimeoutMs, sshAuthorizeCommand } from './sandboxCommands';
import {
  canReleaseScreenLease,
  canTakeScreenLease,
  parseScreenLeaseId,
  takeoverScreenChange,
} from './takeoverWatch';
import { buildPlaybookFromRecording, promptInvokesSkill } from './teachPlaybook';
import { computerUploadFileName, computerUploadPath, computerUploadSizeFromEnv } from './uploads';

// The limit is 255 UTF-8 bytes, not characters. The long name keeps its 4-byte ending, which
// leaves 251 letters; 64 emoji of 4 bytes each are 256 bytes, so one whole emoji is dropped.
test.each([
  ['C:\\files\\report.pdf', 'report.pdf'],
  ['...', null],
  ['\u0007', null],
  [`${'a'.repeat(300)}.txt`, `${'a'.repeat(251)}.txt`],
  ['😀'.repeat(64), '😀'.repeat(63)],
])('the file name %j becomes %j', (sent, name) => {
  expect(computerUploadFileName(sent)).toBe(name);
});

// The stem is cut to 255 units before the loop that measures bytes and drops one character at a
// time. Without that first cut, the loop would measure a huge string about 100,000 times.
test('a very long file name is shortened quickly', () => {
  const start = performance.now();
  expect(computerUploadFileName(`${'a'.repeat(100_000)}.txt`)).toHaveLength(255);
  expect(performance.now() - start).toBeLessThan(1000);
});

test('uploads stay within their folder and the size limit', () => {
  expect(computerUploadPath('bot', 'a.txt')).toBe('uploads/bot/a.txt');
  for (const name of ['', '.', '..', 'a/b', 'a\\b'])
    expect(() => computerUploadPath('bot', name)).toThrow('plain');
  const sizeOf = (setting: string) =>
    computerUploadSizeFromEnv({ COMPUTER_UPLOAD_MAX_SIZE_MB: setting });
  // 4096 MiB is exactly the ceiling, which is still allowed.
  expect(sizeOf(' 4096 ')).toBe(4_294_967_296);
  for (const setting of ['4097', '0', '-1', '1.5', '12MB']) expect(() => sizeOf(setting)).toThrow();
});

test('command timeouts are limited, and SSH keys can’t break out of their quotes', () => {
  expect(boundedSandboxCommandTimeoutMs(3_600_000)).toBe(3_600_000);
  // A numeric string isn't accepted as a number, so the fallback applies.
  expect(boundedSandboxCommandTimeoutMs('5', 7)).toBe(7);
  // Both values are out of range, the fallback by a single millisecond, so the default is used.
  expect(boundedSandboxCommandTimeoutMs(0, 3_600_001)).toBe(300_000);
  for (const key of ["a'; rm -rf /", 'ssh-ed25519 A\n', '']) {
    expect(() => sshAuthorizeCommand(key)).toThrow('one line');
  }
});

// The last colon separates the fence, so an owner may contain colons. If there is no owner or no
// valid fence, the whole text is the owner with fence 0. An empty fence counts as 0.
test.each([
  ['bot:7', 'bot', 7],
  ['a:b:2', 'a:b', 2],
  [':5', ':5', 0],
  ['bot:x', 'bot:x', 0],
  ['bot:-1', 'bot:-1', 0],
  ['bot:', 'bot', 0],
])('the lease %s belongs to %s, fence %s', (id, ownerId, fence) => {
  expect(parseScreenLeaseId(id)).toEqual({ ownerId, fence });
});

test('the newer lease wins, and only its owner can release it', () => {
  // The held fence is 2: a 3 wins, but an equal fence from another owner doesn't.
  expect(['bot:3', 'bot:2', ''].map((id) => canTakeScreenLease('other:2', id))).toEqual([
    true,
    false,
    false,
  ]);
  // A newer lease of the same owner may also release the screen; a higher fence doesn't help
  // another owner.
  expect(
    ['bot:5', 'bot:6', 'bot:4', 'other:9'].map((id) => canReleaseScreenLease('bot:5', id)),
  ).toEqual([true, true, false, false]);
});

// A change needs at least 10 cells that each differ by more than 12, so each of the first and last
// rows misses one of the two limits.
test.each([
  [9, 13, 'unchanged'],
  [10, 13, 'changed'],
  [360, 12, 'unchanged'],
])('a screen with %s cells that differ by %s is %s', (cells, difference, change) => {
  // A thumbnail has 24 × 15 = 360 cells, and the first ones get the given value.
  const thumb = (value: number) =>
    base64OfBytes(new Uint8Array(360).map((_, at) => (at < cells ? value : 0)));
  expect(takeoverScreenChange({ thumb: thumb(0) }, { thumb: thumb(difference) })).toBe(change);
  // This decodes to 3 bytes instead of 360, so there is nothing to compare.
  expect(takeoverScreenChange({ thumb: thumb(0) }, { thumb: 'AAAA' })).toBe('unknown');
  // Pages on both sides decide before the thumbnails are looked at, so a missing thumbnail doesn't
  // matter.
  expect(takeoverScreenChange({ page: 'a', thumb: thumb(0) }, { page: 'a' })).toBe('unchanged');
});

type Recorded = Omit<TeachRecordingEvent, 'at'>;
const keys = (...pressed: string[]): Recorded[] => pressed.map((key) => ({ kind: 'key', key }));
const pointer = (type: string, x: number, y: number): Recorded => ({ kind: 'pointer', type, x, y });

// The first pointer row moves by (4, 5), about 6.4 pixels, which is less than the 8 of a drag. In
// the second, 10 pixels are enough, and the Tab key ends the press although no release was
// recorded.
test.each<[Recorded[], string[]]>([
  [keys('h', 'i', 'Enter'), ['Type "hi".', 'Press key: Enter.']],
  [keys(...'my password1'), ['Type "[redacted input]".']],
  [
    [{ kind: 'key', sensitive: true }, { kind: 'key', sensitive: true }, ...keys('a')],
    ['Type "[redacted input]".', 'Type "a".'],
  ],
  [[pointer('down', 10, 10), pointer('up', 14, 15)], ['Click left button at (10, 10).']],
  [
    [pointer('down', 10, 10), pointer('move', 20, 10), ...keys('Tab')],
    ['Drag left button from (10, 10) to (20, 10).', 'Press key: Tab.'],
  ],
  [[{ kind: 'scroll' }], ['Scroll down 3 times.']],
  [[{ kind: 'scroll', type: 'up', text: '1', x: 5, y: 6 }], ['Scroll up at (5, 6).']],
  [
    [
      { kind: 'clipboard', text: 'API_KEY=1' },
      { kind: 'clipboard', text: 'tea' },
    ],
    ['Paste or type: [redacted input].', 'Paste or type: tea.'],
  ],
  [[], ['Repeat the demonstrated workflow using the same navigation pattern.']],
])('the recording %j has the steps %j', (events, steps) => {
  const recording = events.map((event) => ({ at: '', ...event }));
  expect(buildPlaybookFromRecording('', recording).steps).toEqual(steps);
});

// In the third row, "invoice exports" fails because a letter follows the name, but the later
// mention matches.
test.each([
  ['Please run invoice export now', true],
  ['invoice export', false],
  ['run my-invoice exports, then invoice export', true],
  ['use invoice exports', false],
  ['Run taught skill: Invoice Export', false],
])('%j invokes the skill: %s', (prompt, isAsked) => {
  expect(promptInvokesSkill(prompt, ' Invoice Export ')).toBe(isAsked);
  // The name ends in a symbol and contains regex syntax, so it must be matched literally and
  // without relying on word boundaries.
  expect(promptInvokesSkill('run c++ (new)', 'C++ (new)')).toBe(true);
});

test('DOM events are converted into input of the computer', () => {
  expect(teachCaptureKey('c', { ctrlKey: true })).toBeNull();
  // With Alt, symbols are kept because some keyboard layouts need it to type them; letters and
  // digits count as shortcuts.
  expect(teachCaptureKey('2', { altKey: true })).toBeNull();
  expect(teachCaptureKey('@', { altKey: true })).toBe('@');
  expect(teachCaptureKey('F5')).toBeNull();
  expect(teachCaptureKey('ArrowUp')).toBe('ArrowUp');
  expect(computerInputForDomKey('Enter')).toEqual({ kind: 'key', key: 'Return' });
  expect(computerInputForDomKey('a')).toEqual({ kind: 'clipboard', text: 'a' });
  // The scale is min(640 / 1280, 600 / 800) = 0.5, so the screen appears 400 high with a bar of
  // 100 above and below. A point at y = 300 becomes (300 - 100) / 0.5 = 400, and one in the upper
  // bar is clamped to 0.
  const shown = { left: 0, top: 0, width: 640, height: 600 };
  const pixel = (x: number, y: number) =>
    mapTeachPointer({ x, y }, shown, { width: 1280, height: 800 });
  expect([pixel(320, 300), pixel(0, 50), pixel(639, 499)]).toEqual([
    { x: 640, y: 400 },
    { x: 0, y: 0 },
    { x: 1278, y: 798 },
  ]);
});
