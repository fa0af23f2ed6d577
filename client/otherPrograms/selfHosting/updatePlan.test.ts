/*
 * Exercises the self-update logic from input checks to the finished command lists, without running
 * git or Docker. Plans are plain data, so the tests join each command with its arguments and
 * compare the resulting lines, which pins the order of steps and flags as well. Further cases
 * cover release selection, edits to the .env file, the state of the checkout and the detection of
 * how the server is run. Values that could be read as options are expected to be refused when a
 * plan is built.
 */
import { parseGitStatusPorcelain, resolveTrackedDirtyPaths } from './checkoutState';
import { composePullArgv, composeUpArgv, resolveComposeProjectName } from './composeCommands';
import { upsertEnvAssignments } from './envFile';
import { forkImageTag, imageRef, rollbackTarget } from './images';
import {
  compareReleaseTags,
  parseLsRemoteReleases,
  parseReleaseTag,
  selectLatestReleaseTag,
} from './releases';
import {
  isOfficialRepoUrl,
  normalizeRepoUrl,
  normalizeUpdateBranch,
  OFFICIAL_REPO_URL,
  validateUpdateRequest,
} from './repository';
import { detectRestartSupervisor, restartSupervisorAdvice } from './restartSupervisor';
import {
  composeUpdatePlan,
  decideUpdateAvailability,
  resolveExecutionMode,
  shortCommit,
  updateSteps,
} from './updatePlan';

const NO_PATH = 'That does not look like a git repository path.';

test.each([
  [' git@Host.example:/a//b.git/ ', 'git@Host.example:a/b.git'],
  ['ssh://git@host.example:22/a/b', 'ssh://git@host.example:22/a/b'],
  ['https://host.example:443/a/b/', 'https://host.example/a/b'],
  ['', 'A repository URL is required.'],
  [`https://host.example/a/${'b'.repeat(380)}`, 'That repository URL is too long.'],
  ['https://host.example/a /b', 'A repository URL cannot contain spaces or control characters.'],
  ['--upload-pack=x', 'A repository URL cannot start with a dash.'],
  ['git@host.example:a', NO_PATH],
  ['https://host.example/a/%62', NO_PATH],
  ['host/a/b', 'Enter an https:// or ssh:// git URL.'],
  ['file:///a/b', 'Only https:// and ssh:// git remotes are allowed.'],
  ['ssh:///a/b', 'That URL has no host.'],
  ['ssh://-oProxyCommand=x/a/b', 'That URL has no host.'],
  ['https://ann@host.example/a/b', 'Do not put credentials in the repository URL.'],
  ['ssh://-l@host.example/a/b', 'That SSH username has unsupported characters.'],
  ['https://host.example/a/b#c', 'A repository URL cannot carry a query string or fragment.'],
])('normalizes the repository %j to %j', (text, expected) => {
  // The result has a single key, url or error, so comparing its values lets one column cover both
  // outcomes and also shows that no other field is returned.
  expect(Object.values(normalizeRepoUrl(text))).toEqual([expected]);
});

test('recognizes different URLs of the same repository', () => {
  const { host, pathname } = new URL(OFFICIAL_REPO_URL);
  // Differs from the official URL in syntax, account, host case and the ".git" suffix, none of
  // which may affect the comparison.
  const scp = `me@${host.toUpperCase()}:${pathname.slice(1)}.git`;
  expect([scp, `${OFFICIAL_REPO_URL}.git`].map(isOfficialRepoUrl)).toEqual([true, true]);
  // The path is the same as the official one, so the host alone makes this a fork.
  expect(isOfficialRepoUrl(`https://fork.example${pathname}`)).toBe(false);
  expect(validateUpdateRequest({ repoUrl: scp, branch: ' main ' })).toMatchObject({
    request: { branch: 'main', official: true },
  });
  expect(validateUpdateRequest({ repoUrl: scp })).toEqual({ error: 'A branch is required.' });
});

test('rejects branch names that git would reject or parse as options', () => {
  const isBranch = (text: string) => 'branch' in normalizeUpdateBranch(text);
  // "a@b" is valid because "@" is refused just when it is the whole name or is followed by "{".
  expect(['feature/x', 'release-1.2', 'a@b'].every(isBranch)).toBe(true);
  const refused = [
    '',
    '-x',
    'a..b',
    'a.lock/b',
    'a/.b',
    'a/',
    '/a',
    'a//b',
    '@',
    'a b',
    'a.',
    'a@{1}',
    'a\u007f',
  ];
  // Filtering for accepted names makes a failure list exactly the ones that slipped through.
  expect(refused.filter(isBranch)).toEqual([]);
});

test('the latest release is not a pre-release', () => {
  // Version numbers compare as numbers, so 1.10.0 beats 1.2.0. "v2.0.0-beta" is higher but a
  // pre-release, and "v3" lacks the three-part form.
  const tags = ['v1.2.0', 'v1.10.0-rc.1', 'v1.10.0', 'v2.0.0-beta', 'v3'];
  expect(selectLatestReleaseTag(tags)).toBe('v1.10.0');
  expect(selectLatestReleaseTag(['v3'])).toBeNull();
  const [ten, two, final] = ['v1.0.0-rc.10', 'v1.0.0-rc.2', 'v1.0.0'].map(
    (tag) => parseReleaseTag(tag) ?? { tag, major: 0, minor: 0, patch: 0, prerelease: null },
  );
  if (!ten || !two || !final) throw new Error('Not parsed');
  expect(compareReleaseTags(ten, two)).toBeLessThan(0);
  // A final release ranks above a pre-release of the same version.
  expect(compareReleaseTags(final, ten)).toBeGreaterThan(0);
});

test('resolves an annotated tag to its commit', () => {
  const [a, b, c] = ['a', 'b', 'c'].map((letter) => letter.repeat(40));
  // Git lists an annotated tag twice: once with the hash of the tag object and once, marked "^{}",
  // with the commit it points to. The second must win. The nested tag name, the uppercase hash and
  // the branch are expected to be ignored.
  const lines = [
    `${a}\trefs/tags/v1.0.0`,
    `${b}\trefs/tags/v1.0.0^{}`,
    `${c}\trefs/tags/v1/x`,
    `${c?.toUpperCase()}\trefs/tags/v2.0.0`,
    `${c}\trefs/heads/v3.0.0`,
  ];
  const expected = [{ tag: 'v1.0.0', commit: b }];
  expect(parseLsRemoteReleases(lines.join('\n'))).toEqual(expected);
  // The same result in reverse order shows that the "^{}" line wins whether it comes before or
  // after the plain one.
  expect(parseLsRemoteReleases(lines.reverse().join('\n'))).toEqual(expected);
});

const target = { composeFiles: ['a.yml', 'b.yml'], envFiles: ['.env'] };
const base = 'compose -p wemblet-prod --env-file .env --file a.yml --file b.yml';
/**
 * Joins each step into one line, so an expected plan reads like a shell session.
 */
const linesOf = (steps: { command: string; args: string[] }[]) =>
  steps.map(({ command, args }) => [command, ...args].join(' '));

test('pulls an official update and builds a fork', () => {
  // "--pull never" is expected in both plans: official images are downloaded by a separate step
  // before, and a fork's images are built locally.
  const up = `docker ${base} up --detach --wait --wait-timeout 300 --pull never`;
  expect(linesOf(composeUpdatePlan({ strategy: 'pull', target }))).toEqual([
    `docker ${base} pull api worker web`,
    `${up} --no-build api worker web`,
  ]);
  // No remote name or branch is given, so the expected lines use the defaults origin and main. The
  // trailing slash of the URL is gone in the command because the address is normalized.
  const fork = { repointRemote: true, repoUrl: 'https://fork.example/a/b/' };
  expect(linesOf(composeUpdatePlan({ strategy: 'build', target, ...fork }))).toEqual([
    'git remote set-url origin https://fork.example/a/b',
    'git fetch origin main',
    'git checkout main',
    'git merge --ff-only origin/main',
    `${up} --build api worker web`,
  ]);
  expect(composePullArgv({ ...target, services: ['web'] }).args.at(-1)).toBe('web');
  // With an empty service list no names follow the flags, so the last argument is a flag.
  expect(composeUpArgv(target, { services: [] }).args.at(-1)).toBe('--no-build');
});

test('updates a checkout to an exact commit', () => {
  // The blanks around the hash must be removed and its uppercase digits kept. The empty remoteUrl
  // does no harm because repointRemote is not set, so the address is not examined.
  const update = { targetCommit: ` ${'A'.repeat(40)} `, remoteUrl: '', branch: 'main' };
  const steps = updateSteps(update);
  expect(steps.map(({ id }) => id)).toEqual([
    'fetch',
    'merge',
    'install',
    'generate',
    'build',
    'migrate',
  ]);
  // The merge names the exact commit, not the branch that was fetched.
  expect(linesOf(steps).slice(0, 2)).toEqual([
    'git fetch --no-tags --prune origin main',
    `git merge --ff-only ${'A'.repeat(40)}`,
  ]);
});

/**
 * A valid update; the checkout rows below override parts of it, so the overridden value is what
 * causes the refusal.
 */
const checkout = {
  targetCommit: 'a'.repeat(40),
  remoteUrl: 'https://a.example/b/c',
  branch: 'main',
};
// Each row wraps its call in a function so that the throw happens inside the assertion. The hash
// of 50 digits lies between the two accepted lengths, 40 and 64, and shows that a range of lengths
// is not enough.
test.each<[string, () => unknown]>([
  ['a branch', () => updateSteps({ ...checkout, branch: '--upload-pack=x' })],
  ['a remote', () => updateSteps({ ...checkout, remote: '--upload-pack=x' })],
  [
    'an address',
    () => updateSteps({ ...checkout, repointRemote: true, remoteUrl: 'ext::sh -c x' }),
  ],
  ['a partial commit hash', () => updateSteps({ ...checkout, targetCommit: 'a'.repeat(50) })],
  ['a branch to build', () => composeUpdatePlan({ strategy: 'build', target, branch: '-x' })],
  ['no Compose file', () => composeUpdatePlan({ strategy: 'pull', target: { composeFiles: [] } })],
  ['a project', () => resolveComposeProjectName({ COMPOSE_PROJECT_NAME: '--help' })],
  ['an image name', () => imageRef('Host.example/app', 'local')],
  ['an image tag', () => imageRef('host.example:50/app', '-x')],
  ['a commit to tag', () => forkImageTag('main')],
  ['a value with a space', () => upsertEnvAssignments('', { A: 'b c' })],
  ['an invalid key', () => upsertEnvAssignments('', { 'A=1\nB': '' })],
])('rejects unsafe input: %s', (_, plan) => {
  // The pattern is anchored to the openings of the intended messages, so an accidental TypeError
  // such as "Cannot read properties" would not pass.
  expect(plan).toThrow(/^(?:Refusing|A |An |That |Enter|Only)/);
});

// In the expected text "$&" marks the place of the new value. The rows show that a byte order mark
// and CRLF line endings survive, that "TAG=no" inside a quoted multi-line value is not an
// assignment, that duplicate assignments are all updated, and that a commented-out one is left
// alone.
test.each([
  ['\uFEFFexport TAG = "1" # old\r\nB=2\r\n', '\uFEFFTAG=$&\r\nB=2\r\n\r\nNEW=x\r\n'],
  ["A='\nTAG=no\n'\nTAG: 1\nTAG=2\n\n\n", "A='\nTAG=no\n'\nTAG=$&\nTAG=$&\n\nNEW=x\n"],
  ['', 'TAG=$&\nNEW=x\n'],
  ['#TAG=1', '#TAG=1\n\nTAG=$&\nNEW=x\n'],
])('updates the .env file %j to %j', (text, expected) => {
  expect(upsertEnvAssignments(text, { TAG: '1.2', NEW: 'x' })).toBe(
    expected.replaceAll('$&', () => '1.2'),
  );
});

test('does not update a checkout with local changes', () => {
  // Two status columns and a space precede each path, so the space inside "a b.ts" belongs to the
  // name. Blank lines add no entries.
  const status = parseGitStatusPorcelain(' M a b.ts\nR  c\n\n');
  expect(status).toEqual({ clean: false, changed: ['a b.ts', 'c'] });
  const commits = { commit: 'a', targetCommit: 'b' };
  // The commits differ, so an update exists, but local changes take precedence over it.
  expect(decideUpdateAvailability({ ...commits, status })).toMatchObject({ status: 'dirty' });
  // behindBy was not supplied and is reported as 0, although an update is available.
  expect(decideUpdateAvailability({ ...commits, status: { clean: true, changed: [] } })).toEqual({
    status: 'available',
    ...commits,
    behindBy: 0,
  });
  expect(decideUpdateAvailability({ commit: 'a' }).status).toBe('unavailable');
  const paths = { contentChanged: ['a'], porcelainChanged: ['a', 'b'], untrackedPaths: ['a', 'c'] };
  // When the content comparison succeeded, its list replaces the porcelain one, so "b" is left
  // out. Untracked paths are added, and "a", which is in both lists, appears once.
  expect(resolveTrackedDirtyPaths({ contentDiffOk: true, ...paths }).dirtyPaths).toEqual([
    'a',
    'c',
  ]);
  // When the comparison failed, the porcelain list is used, which brings "b" back.
  expect(resolveTrackedDirtyPaths({ contentDiffOk: false, ...paths }).dirtyPaths).toEqual([
    'a',
    'b',
    'c',
  ]);
});

test('detects the execution mode and the restart supervisor', () => {
  // The three calls switch off one flag after another, which pins the precedence: disabled, then
  // updater, then checkout.
  const modeOf = (disabled: boolean, hasUpdater: boolean, hasCheckout: boolean) =>
    resolveExecutionMode({ disabled, hasUpdater, hasCheckout }).mode;
  expect([modeOf(true, true, true), modeOf(false, true, true), modeOf(false, false, true)]).toEqual(
    ['unavailable', 'sidecar', 'checkout'],
  );
  // A declaration that is blank must not hide the systemd signal.
  const systemd = { INVOCATION_ID: '1', WEMBLET_UPDATE_RESTART_SUPERVISOR: ' ' };
  expect(restartSupervisorAdvice(detectRestartSupervisor(systemd))).toBe(
    'Wemblix will exit after updating and systemd will start it on the new code.',
  );
  expect(restartSupervisorAdvice(detectRestartSupervisor({}))).toContain('Restart the API');
  expect(rollbackTarget({ previousTag: 'a', currentTag: 'a' })).toEqual({
    error: 'The previous image tag is the one already running.',
  });
  expect(shortCommit(null)).toBe('unknown');
});
