import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('../..', import.meta.url));
const ROUNDS = 15;
const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

/** One script that offers a name of the module, with all that the module imports. */
function bundle(folder: string, name: string, module: string): string {
  const file = join(folder, `${name}.cjs`);
  const options = ['--bundle', '--format=cjs', '--tree-shaking=false', '--log-level=error'];
  execFileSync('npx', ['esbuild', ...options, `--outfile=${file}`], {
    cwd: root,
    input: `export { ${name} } from '${module}';`,
  });
  return file;
}

/** Milliseconds that a fresh process takes to run the script. */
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
  const ratios = Array.from({ length: ROUNDS }, () => loadTime(schemas) / loadTime(library));
  rmSync(folder, { recursive: true });
  const name = 'the schemas that every start loads, against the library alone';
  return [{ name, ratio: median(ratios), goal: 1.5 }];
}
