import { readdirSync } from 'node:fs';

// Types are checked against the native file alone: a name missing in the browser's twin would show
// only when somebody uses it there.
const twins = readdirSync(__dirname).filter((file) => /\.web\.tsx?$/.test(file));

test.each(twins)('%s offers what its native twin does', (file) => {
  const offered = (path: string) => Object.keys(require(path)).sort();
  const twin = file.replace(/\.tsx?$/, '');
  expect(offered(`./${twin}`)).toEqual(offered(`./${twin.replace('.web', '')}`));
});
