import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

// The phone shares its libraries with other programs. What only those need must not reach its script.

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
/** In the secrets that stand in for those of a server in development. */
const PLACEHOLDER = 'alter-soon';

test('the script of the app holds nothing of other programs', () => {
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
