import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

// The shared packages contain code for other programs, which must not be bundled with the app.

const WORKSPACES = [
  'videoWorkspace',
  'designWorkspace',
  'adReport',
  'adsWorkspace',
  'mailWorkspace',
  'salesWorkspace',
  'messagingWorkspace',
  'cameraWorkspace',
];
/** Part of the placeholder secrets for development servers. */
const PLACEHOLDER = 'alter-soon';

test('the bundle contains no code of other programs', () => {
  const folder = process.env.WEMBLIX_APP!;
  const scripts = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.js'))
    .map((name) => readFileSync(join(folder, name), 'utf8'));
  expect(scripts.some((script) => script.includes('threads/send'))).toBe(true);
  const found = [...WORKSPACES, PLACEHOLDER].filter((text) =>
    scripts.some((script) => script.includes(text)),
  );
  expect(found).toEqual([]);
});
