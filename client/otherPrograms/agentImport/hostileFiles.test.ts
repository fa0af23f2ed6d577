/*
 * Feeds long, repetitive texts and inflated archives to the import's parsers and limits the CPU
 * time they take. Each reader runs on each text, and the results are ignored: only the time
 * counts. The archives must also be rejected with a certain reason. Time is measured by one shared
 * helper that repeats a slow run once.
 */
import { extractRoutineSkillMentions } from '../skills/skillTexts';
import { isAgentDocument, parseAgentDocument } from './agentDocument';
import { openAgentImportArchive } from './archive';
import { hasAgentImportSecrets, prepareAgentImportFiles } from './configFiles';
import { looksLikeCredential } from './credentialCheck';
import { renameSkillMd } from './freeNames';
import { parseAgentImport } from './importPlan';
import { openClawRuntimeMentions, parseOpenClawIdentity } from './openClaw';
import { skillItem } from './skillItems';
import { tarOf, zipOf } from './testing/archives';
import { skillMd } from './testing/importing';

// Malicious files must not cause a denial of service.

const LENGTH = 99_000;
/**
 * `repeat` rounds the count down, so the result can be slightly shorter than LENGTH: "bearer " has
 * 7 characters and is repeated 14,142 times, which gives 98,994.
 */
const fill = (piece: string) => piece.repeat(LENGTH / piece.length);

/**
 * Many texts end in a character such as "x" that makes a pattern fail only after a long run, which
 * is where backtracking gets expensive. Others nest deeply or repeat a token to provoke recursion
 * or quadratic work. The names appear in the output of a failed test.
 */
const TEXTS = {
  blanks: `${fill(' ')}x`,
  'line feeds': `${fill('\n')}x`,
  returns: `${fill('\r')}x`,
  brackets: fill('['),
  'open maps': fill('{a: '),
  'lists in lists': fill('- '),
  'lists in deeper lists': Array.from({ length: 40 }, (_, index) =>
    ' '.repeat(index * 80).concat('- '.repeat(40)),
  ).join('\n'),
  'keys in keys': Array.from({ length: 440 }, (_, index) => `${' '.repeat(index)}a:`).join('\n'),
  questions: fill('? '),
  commas: `[${fill(',')}`,
  'many keys': Array.from({ length: 11_000 }, (_, index) => `k${index}: 1`).join('\n'),
  aliases: `a: &a [x]\nb: [${fill('*a,')}]`,
  anchors: fill('&a '),
  directives: fill('%A b\n'),
  quotes: fill('"'),
  'quotes and blanks': fill("' "),
  'quotes before comments': `a='${"'#".repeat(200_000)}\u2028x`,
  'open quote': `a: "${fill('\n')}`,
  backslashes: `a="${fill('\\')}`,
  backticks: fill('`'),
  fences: fill('```\n'),
  numbers: fill('#'),
  headings: fill('## a #\n'),
  namesakes: fill('## a\nb\n'),
  'a long heading': `## ${fill(' ')}x`,
  'a heading of numbers': `## a ${fill('#')}x`,
  'a long key': `name${fill(' ')}x`,
  'a long value': `name: ${fill(' ')}\r`,
  stars: `name: ${fill('*')}`,
  'a long bearer': `bearer${fill(' ')}`,
  'many bearers': fill('bearer '),
  'invalid API keys': fill('sk-'),
  'an invalid private key': `-----BEGIN ${fill('PRIVATE KEY ')}`,
  mentions: fill('@a '),
  blocks: `name: |\n${fill(' \n')}x`,
  comments: fill('#\n'),
};

/**
 * Each reader puts the text where its parser meets it, for example as a front matter value or
 * below a heading. An exception fails the test too, so parsers have to cope with invalid input
 * without throwing.
 */
const READERS: Record<string, (text: string) => unknown> = {
  'front matter': (text) => skillItem('a', `---\nname: a\ndescription: b\nos: ${text}\n---\n`),
  'front matter with a name': (text) => renameSkillMd(`---\n${text}\n---\n`, 'b'),
  'the body of a skill': (text) => skillItem('a', skillMd('a', text).slice(0, 100_000)),
  'openclaw.json': (text) => hasAgentImportSecrets('openclaw.json', text),
  'config.yaml': (text) => hasAgentImportSecrets('config.yaml', text),
  '.env': (text) => prepareAgentImportFiles(new Map([['.env', text]]), { includeSecrets: true }),
  'a document': (text) => isAgentDocument(`# Name\n${text}`),
  'a memory': (text) => parseAgentDocument(`# Memory\n${text}\n# Skills\n${text}`),
  'IDENTITY.md': parseOpenClawIdentity,
  'AGENTS.md': openClawRuntimeMentions,
  'the search for keys': looksLikeCredential,
  'a routine': (text) => extractRoutineSkillMentions(text),
  'a home': (content) => parseAgentImport([{ path: 'SOUL.md', content }]),
};

/** Normally well below a second. A vulnerable parser takes minutes. */
const SLOW_SECONDS = 5;

/** The CPU time. Measured again if it is high, in case the machine was busy. */
function secondsOf(action: () => unknown): number {
  // `cpuUsage` reports microseconds, and given an earlier result it returns the difference. Time
  // spent waiting for other processes is therefore not counted.
  const once = () => {
    const start = process.cpuUsage();
    action();
    const { user, system } = process.cpuUsage(start);
    return (user + system) / 1_000_000;
  };
  // The action may run twice, so it must be repeatable. The smaller time counts: 7 seconds
  // followed by 1 gives 1.
  const seconds = once();
  return seconds < SLOW_SECONDS ? seconds : Math.min(seconds, once());
}

test.each(Object.entries(READERS))('%s handles malicious input in time', (_, read) => {
  // Collects all slow texts before the assertion, so that a failure lists each name with its
  // seconds instead of stopping at the first.
  const slow = Object.entries(TEXTS)
    .map(([name, text]) => [name, secondsOf(() => read(text))] as const)
    .filter(([, seconds]) => seconds > SLOW_SECONDS);
  expect(slow).toEqual([]);
});

/**
 * Names the same directory 24,000 times. Together with the 20,000 files below it, comparing each
 * asset with each path would take 480 million steps.
 */
const manifest = JSON.stringify({
  schemaVersion: 1,
  assets: [
    { kind: 'state', archivePath: 'x/a' },
    ...Array.from({ length: 24_000 }, () => ({ archivePath: 'x/a/b' })),
  ],
});
const many = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ path: `x/a/b/${index}` }));
/**
 * Equal bytes compress to a tiny fraction of their size, so a small archive can expand to 16 MB.
 */
const zeros = new Uint8Array(16_000_000);

// Each case has a title, a function that builds the archive, and the expected reason. Building is
// deferred to the test itself, so that it doesn't slow down the collection of tests.
test.each<[string, () => Uint8Array, string]>([
  [
    'a bomb in a ZIP archive',
    () => zipOf([{ path: 'a', content: zeros, size: 1000 }]),
    'unreadable',
  ],
  ['a bomb in a tar archive', () => tarOf([{ path: 'a', content: zeros }]), 'too_large'],
  [
    'entries that share their data',
    () =>
      zipOf([
        { path: 'a', content: zeros.subarray(1000) },
        { path: 'b', sharesDataOf: 0 },
      ]),
    'too_large',
  ],
  [
    'a manifest that lists a directory many times',
    () => tarOf([{ path: 'x/manifest.json', content: manifest }, ...many(20_000)]),
    'too_large',
  ],
])('rejects %s in time', (_, pack, reason) => {
  // Packs the archive before the measurement, so that only opening and reading count.
  const bytes = pack();
  let error: unknown;
  // The rejection may come from opening the archive or from reading any of its paths, so both are
  // in the same block. It is caught here because the time must be returned even on failure.
  const seconds = secondsOf(() => {
    try {
      const archive = openAgentImportArchive(bytes);
      for (const path of archive.paths) archive.read(path);
    } catch (caught) {
      error = caught;
    }
  });
  // If nothing was thrown, `error` is still undefined and this assertion fails, so an archive that
  // is quickly accepted does not pass.
  expect(error).toMatchObject({ reason });
  expect(seconds).toBeLessThan(SLOW_SECONDS);
});
