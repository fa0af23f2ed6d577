// Writes ../biome.layers.json: which folder may import which. `npm run check` runs it.
import { readdirSync, writeFileSync } from 'node:fs';

import { stop } from './project.mjs';

/**
 * The order of the names is the rule: each folder may import the ones before it. Moving a name
 * therefore changes what it and the folders it passes may import.
 */
const layers = {
  'schema/src': `shared models voice vault server creative video routines
    bots skills integrations computer account artifacts thread spaces business contract`,
  'client/src': `text state appearance monitoring server runs approvals avatars markdown attachments
    signIn spaces chats models chatApps integrations skills vault computer artifacts video pages
    creative routines bots messages voice composer calls thread inbox search tickets account
    testing`,
  'app/src': `platform appearance monitoring ui session server settings runs approvals avatars
    markdown attachments signIn spaces notifications chats outbox voice models chatApps integrations
    skills vault computer artifacts pages creative routines groups bots messages composer calls
    thread inbox search tickets account shell app`,
};
/**
 * Ordered like the folders: a package may import only those before it.
 */
const packages = ['schema', 'i18n', 'client', 'app'];

/**
 * Builds the linter part of a Biome override. Patterns match groups of import paths, while the
 * keys of paths name single modules.
 */
const refuse = (patterns, paths = {}) => ({
  linter: {
    rules: { style: { noRestrictedImports: { level: 'error', options: { patterns, paths } } } },
  },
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

/** Would load code that the app doesn't use. */
const wholePackages = Object.fromEntries(
  ['client', 'schema'].map((name) => [
    `@wemblix/${name}`,
    `Import a folder, such as @wemblix/${name}/thread: this would load the whole package.`,
  ]),
);
const otherPrograms = {
  group: ['**/otherPrograms', '**/otherPrograms/**'],
  message: 'This code is only for other programs, and would be bundled with the app.',
};
const replaced = {
  'react-native': {
    importNames: ['Alert', 'Modal'],
    message: 'Use platform/alerts and ui/modal, which also work in browsers and after a pause.',
  },
  'react-native-keyboard-controller': {
    importNames: ['KeyboardAwareScrollView'],
    message: "Use ui/formScrollView, which doesn't jump when Android's keyboard opens.",
  },
};

/**
 * These two have no order of folders, so only the order of packages applies to them.
 */
const overrides = [
  { includes: ['i18n/src/**'], ...refuse(upperPackages('i18n')) },
  { includes: ['client/otherPrograms/**'], ...refuse(upperPackages('client')) },
];
for (const [source, names] of Object.entries(layers)) {
  const folders = names.split(/\s+/);
  // Finds directories that have no place in the order and would otherwise get no rule. Only this
  // direction is checked: a listed name without a directory goes unnoticed. Stopping here leaves
  // the previous biome.layers.json untouched.
  const unknown = readdirSync(new URL(`../${source}`, import.meta.url), { withFileTypes: true })
    .filter((entry) => entry.isDirectory() && !folders.includes(entry.name))
    .map((entry) => `${source}/${entry.name}`);
  if (unknown.length)
    stop(
      `Add ${unknown.join(', ')} to the order in scripts/layers.mjs, which defines its imports.`,
    );
  folders.forEach((folder, index) => {
    const later = folders.slice(index + 1);
    const patterns = upperPackages(source.split('/')[0]);
    if (later.length)
      patterns.push({
        group: [`../**/{${later.join(',')},-}/**`],
        message: 'A folder may only import folders before it. The order is in scripts/layers.mjs.',
      });
    if (source !== 'schema/src') patterns.push(otherPrograms);
    // The replacements live in the app's own folders, so only app/src is held to them.
    const paths = source === 'app/src' ? { ...wholePackages, ...replaced } : wholePackages;
    overrides.push({ includes: [`${source}/${folder}/**`], ...refuse(patterns, paths) });
  });
}
// Tests and testing folders may import from any layer.
overrides.push({
  includes: ['**/*.test.ts', '**/*.test.tsx', '**/testing/**'],
  linter: { rules: { style: { noRestrictedImports: 'off' } } },
});
// Writes one override per line, so a changed rule shows up as a changed line.
writeFileSync(
  new URL('../biome.layers.json', import.meta.url),
  `{ "overrides": [\n${overrides.map((override) => JSON.stringify(override)).join(',\n')}\n] }\n`,
);
