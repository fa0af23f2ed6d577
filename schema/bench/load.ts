import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('../..', import.meta.url));
const ROUNDS = 7;
const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

/** Milliseconds that a fresh process takes to load a module. */
const loadTime = (module: string) =>
  Number(
    execFileSync(
      'npx',
      [
        'tsx',
        '--input-type=module',
        '-e',
        `const from = performance.now(); await import('${module}'); console.log(performance.now() - from);`,
      ],
      { cwd: root, encoding: 'utf8' },
    ),
  );

export default function measure() {
  const ratios = Array.from({ length: ROUNDS }, () => {
    const library = loadTime('valibot');
    return loadTime('./schema/src/shared/baseTypes.ts') / library;
  });
  return [
    {
      name: 'the schemas that every start loads, against the library alone',
      ratio: median(ratios),
      goal: 1.5,
    },
  ];
}
