// Runs after each installation, and before the other commands: applies the diffs in `patches`.
import { existsSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const app = createRequire(join(root, 'app/package.json'));
/** Lists the patched files, to restore those whose patch is removed. */
const record = join(root, 'node_modules/.patched.json');

const read = (file) => readFileSync(file, 'utf8');
const readJson = (file) => (existsSync(file) ? JSON.parse(read(file)) : undefined);
const originalOf = (file) => `${file}.original`;

/** Copies of the project may share a file by a hard link, so it is never changed in place. */
function replace(file, text) {
  writeFileSync(`${file}.new`, text);
  renameSync(`${file}.new`, file);
}

/** Line numbers are ignored. Instead, the lines of a hunk must occur exactly once. */
function applyHunk(path, source, hunk) {
  // In files with Windows line endings, "." doesn't match the end of a line.
  const [lines] = hunk.match(/^(?:[ +-][^\n]*\n)*/);
  // An editor may have removed the space of an empty line, which would end the hunk there.
  if (/^[ +-]/m.test(hunk.slice(lines.length))) throw new Error('has an interrupted hunk');
  const without = (sign) =>
    `\n${lines.replace(RegExp(`^[${sign}][^\\n]*\n`, 'gm'), '').replace(/^./gm, '')}`;
  const old = without('+');
  const text = `\n${source}\n`;
  const start = text.indexOf(old);
  if (start < 0 || start !== text.lastIndexOf(old))
    throw new Error(`doesn't fit ${path}:\n${lines}`);
  return text.replace(old, () => without('-')).slice(1, -1);
}

/** Gradle ignores the Android source of packages that contain their compiled code. */
function checkEffect(name, directory, path) {
  if (path.startsWith('ReactAndroid/'))
    throw new Error("has no effect: React Native's Android code is already compiled");
  const { android } = readJson(join(directory, 'expo-module.config.json')) ?? {};
  const { buildFromSource } = app('./package.json').expo.autolinking.android;
  const project = name.replace('@', '').replace('/', '-');
  if (path.startsWith('android/') && android?.publication && !buildFromSource.includes(project))
    throw new Error(`has no effect: add "${project}" to "buildFromSource" in app/package.json`);
}

const patched = new Map();

function applyPatch(name, diff) {
  const directory = dirname(app.resolve(`${name}/package.json`));
  // "\ No newline at end of file" is no line of the file.
  const [, ...files] = `${diff}\n`
    .replace(/^\\.*\n/gm, '')
    .split(/^--- a\/(.*)\n\+\+\+ .*\n(?=@@)/m);
  if (files.length === 0) throw new Error('is not a unified diff');
  for (let index = 0; index < files.length; index += 2) {
    const [path, changes] = files.slice(index);
    checkEffect(name, directory, path);
    const file = join(directory, path);
    const [, ...hunks] = changes.split(/^@@.*\n/m);
    const original = existsSync(originalOf(file)) ? originalOf(file) : file;
    const source = patched.get(file) ?? read(original);
    patched.set(
      file,
      hunks.reduce((text, hunk) => applyHunk(path, text, hunk), source),
    );
  }
}

// If only another workspace was installed, there is nothing to patch.
if (existsSync(join(root, 'node_modules/expo'))) {
  const diffs = readdirSync(join(root, 'patches'), { recursive: true });
  for (const file of diffs.filter((name) => name.endsWith('.diff')))
    try {
      applyPatch(file.replace('.diff', ''), read(join(root, 'patches', file)));
    } catch (error) {
      console.error(`patches/${file} ${error.message}`);
      process.exit(1);
    }
  // Written first: if this is interrupted, the next run still restores every file.
  const paths = [...patched.keys()].map((file) => relative(root, file));
  const touched = new Set([...(readJson(record) ?? []), ...paths]);
  replace(record, JSON.stringify([...touched]));
  for (const path of touched) {
    const file = join(root, path);
    const text = patched.get(file);
    if (text !== undefined) {
      if (!existsSync(originalOf(file))) replace(originalOf(file), read(file));
      if (read(file) !== text) replace(file, text);
    } else if (existsSync(originalOf(file))) renameSync(originalOf(file), file);
  }
}
