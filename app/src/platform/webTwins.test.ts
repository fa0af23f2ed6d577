import { readdirSync } from 'node:fs';

// TypeScript only checks the native file: an export missing in its `.web` twin would fail at
// runtime.
const twins = readdirSync(__dirname).filter((file) => /\.web\.tsx?$/.test(file));

test.each(twins)('%s has the same exports as its native twin', (file) => {
  const exportsOf = (path: string) => Object.keys(require(path)).sort();
  const twin = file.replace(/\.tsx?$/, '');
  expect(exportsOf(`./${twin}`)).toEqual(exportsOf(`./${twin.replace('.web', '')}`));
});
