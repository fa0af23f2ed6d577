/*
 * Tests the deep comparison in both argument orders, as an extra field such as `b` could be missed
 * from one side.
 */
import { isSameValue } from './sameValue';

/**
 * Shared by both sides, because functions are equal only by reference.
 */
const handler = () => {};

test.each([
  [{ a: [1, { b: handler }] }, { a: [1, { b: handler }] }, true],
  [new Map([['a', { n: 1 }]]), new Map([['a', { n: 1 }]]), true],
  [new Map([['a', 1]]), new Map([['a', 2]]), false],
  [{ a: undefined }, { b: undefined }, false],
  [{ a: 1 }, { a: 1, b: 2 }, false],
  [[1, 2], [1], false],
  [[], {}, false],
  [{}, null, false],
  [() => {}, () => {}, false],
])('compares %j and %j', (one, other, isSame) =>
  expect([isSameValue(one, other), isSameValue(other, one)]).toEqual([isSame, isSame]),
);
