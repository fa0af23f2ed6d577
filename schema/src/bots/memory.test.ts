/*
 * Checks when a bot's memory counts as empty: an index with just its title and a blank line does,
 * the same text in another document doesn't.
 */
import { initialBotMemory, isEmptyBotMemory, MEMORY_INDEX_PATH } from './memory';

test.each([
  [MEMORY_INDEX_PATH, initialBotMemory('Ada # 2'), true],
  [MEMORY_INDEX_PATH, initialBotMemory(''), true],
  [MEMORY_INDEX_PATH, '# Ada\n', false],
  [MEMORY_INDEX_PATH, '# Ada\n\nx', false],
  [MEMORY_INDEX_PATH, '# Ada\nx\n\n', false],
  ['notes.md', ' \n ', true],
  ['notes.md', initialBotMemory('Ada'), false],
])('%s holding %j is empty: %s', (path, content, empty) => {
  expect(isEmptyBotMemory({ path, content })).toBe(empty);
});
