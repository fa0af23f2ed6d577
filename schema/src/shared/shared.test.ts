/*
 * Checks which date-times the schema accepts, how a template is filled, and what the error class
 * retains of its template and parameters.
 */
import * as v from 'valibot';
import { fillMessage, IsoDate, MessageError } from '../index';

test.each([
  ['2024-02-29T12:00:00Z', true],
  ['2024-02-29T12:00:00.123+02:00', true],
  ['2023-02-29T12:00:00Z', false],
  ['2024-02-30T12:00:00Z', false],
  ['2024-02-29T12:00:00', false],
  ['2024-02-29', false],
])('the date-time %s is valid: %s', (value, valid) => {
  expect(v.is(IsoDate, value)).toBe(valid);
});

// Values are inserted literally in a single pass: "{b}" within the value of a is not filled again,
// and "$&" is not a replacement pattern. Unknown names, including inherited ones such as toString,
// keep their braces.
test.each([
  ['{a} {a} {b}', { a: 1 }, '1 1 {b}'],
  ['{{name}} {NAME}', { name: 'x' }, '{x} {NAME}'],
  ['{a}', { a: '{b} $& $1', b: 'no' }, '{b} $& $1'],
  ['{toString} {a b} {}', {}, '{toString} {a b} {}'],
  ['{a} {b}', { a: null, b: [1, null] }, 'null 1,null'],
  ['{a}', undefined, '{a}'],
])('fills %s', (template, params, text) => {
  expect(fillMessage(template, params)).toBe(text);
});

test('a message error contains its template and its text', () => {
  const error = new MessageError('Hello {name}', { name: 'Ada' });
  expect(error).toMatchObject({
    name: 'MessageError',
    message: 'Hello Ada',
    template: 'Hello {name}',
  });
  expect(new MessageError('Hello {name}', null)).toMatchObject({
    message: 'Hello {name}',
    params: null,
  });
});
