// Writes ../biome.layers.json: which folder may import which. Run it after changing the order
// below.
import { writeFileSync } from 'node:fs';

const layers = {
  'schema/src': `shared models voice vault server creative video routines
    bots skills integrations computer account artifacts thread spaces business contract`,
  'client/src': `text state appearance monitoring server runs approvals avatars markdown attachments
    signIn spaces chats models chatApps integrations skills vault computer artifacts pages
    creative routines bots messages voice composer calls thread inbox search tickets account
    video adReports agentImport selfHosting testing`,
  'app/src': `platform appearance monitoring ui session server settings runs approvals avatars
    markdown attachments signIn spaces notifications chats outbox voice models chatApps integrations
    skills vault computer artifacts pages creative routines groups bots messages composer calls
    thread inbox search tickets account shell app`,
};
const packages = ['schema', 'i18n', 'client', 'app'];

const refuse = (patterns) => ({
  linter: { rules: { style: { noRestrictedImports: { level: 'error', options: { patterns } } } } },
});
const upperPackages = (name) => {
  const upper = packages.slice(packages.indexOf(name) + 1);
  return upper.length
    ? [
        {
          group: upper.flatMap((other) => [`@wemblix/${other}`, `@wemblix/${other}/**`]),
          message: 'A package may only import packages above it. The order is in ARCHITECTURE.md.',
        },
      ]
    : [];
};

const overrides = [{ includes: ['i18n/src/**'], ...refuse(upperPackages('i18n')) }];
for (const [source, names] of Object.entries(layers)) {
  const folders = names.split(/\s+/);
  folders.forEach((folder, index) => {
    const later = folders.slice(index + 1);
    const patterns = upperPackages(source.split('/')[0]);
    if (later.length)
      patterns.push({
        group: [`../**/{${later.join(',')},-}/**`],
        message: 'A folder may only import folders before it. The order is in scripts/layers.mjs.',
      });
    if (patterns.length)
      overrides.push({ includes: [`${source}/${folder}/**`], ...refuse(patterns) });
  });
}
overrides.push({
  includes: ['**/*.test.ts', '**/*.test.tsx', '**/testing/**'],
  linter: { rules: { style: { noRestrictedImports: 'off' } } },
});
writeFileSync(
  new URL('../biome.layers.json', import.meta.url),
  `${JSON.stringify({ overrides }, null, 1)}\n`,
);
