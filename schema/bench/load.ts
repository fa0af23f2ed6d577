/*
 * Measures how much longer Node takes to load the bundled schemas than to load valibot alone. Both
 * bundles are written once to a temporary folder, then loaded in a new process in each round, so
 * that no module cache carries over.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('../..', import.meta.url));
const ROUNDS = 15;
/**
 * With 15 values, index 15 >> 1 = 7 is the middle. An even count gives the upper of the two middle
 * values, and an empty list gives 0.
 */
const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

/** Bundles a module with its imports into a script that exports `name`. */
function bundle(folder: string, name: string, module: string): string {
  const file = join(folder, `${name}.cjs`);
  // Without tree shaking, the bundle keeps the unused code of the imported modules too, although
  // it exports a single name.
  const options = ['--bundle', '--format=cjs', '--tree-shaking=false', '--log-level=error'];
  execFileSync('npx', ['esbuild', ...options, `--outfile=${file}`], {
    cwd: root,
    input: `export { ${name} } from '${module}';`,
  });
  return file;
}

/** Time to load the script in a new process, in milliseconds. */
const loadTime = (file: string) =>
  Number(
    execFileSync('node', [
      '-e',
      `const from = performance.now(); require('${file}'); console.log(performance.now() - from);`,
    ]),
  );

export default function measure() {
  const folder = mkdtempSync(join(tmpdir(), 'schemas-'));
  const library = bundle(folder, 'string', 'valibot');
  const schemas = bundle(folder, 'RunStatus', './schema/src/shared/baseTypes.ts');
  // The two loads of a ratio run back to back, so a slow phase of the machine affects both.
  const ratios = Array.from({ length: ROUNDS }, () => loadTime(schemas) / loadTime(library));
  rmSync(folder, { recursive: true });
  const name = 'load time of the schemas used at every start vs. valibot alone';
  return [{ name, ratio: median(ratios), goal: 1.5 }];
}
