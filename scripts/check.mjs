// npm run check: types, lint, format.
import { install, run } from './project.mjs';

install();
run('node', ['scripts/layers.mjs']);
run('npx', ['tsc', '--noEmit']);
run('npx', ['biome', 'check', '--error-on-warnings', '.']);
