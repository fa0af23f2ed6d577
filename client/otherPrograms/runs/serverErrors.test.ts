/*
 * Checks that userRunError hides database failures, stack frames and file paths, while a web
 * address in the same message stays readable.
 */
import { userRunError } from './serverErrors';

test.each([
  ["Can't reach database server at `db:5432`", 'Internal server error'],
  ['    at run (/srv/app/run.js:1:2)', 'Internal server error'],
  [
    'Cannot open ./app/data.json:4 for https://a.example/b/c\n    at run (run.js:1:2)',
    'Cannot open [path] for https://a.example/b/c',
  ],
])('hides server internals: %j', (message, text) => {
  expect(userRunError(new Error(message))).toBe(text);
});
