/*
 * Reads release tags from the output of "git ls-remote" and picks the latest release. tagOf
 * filters the references for both parsers, one of which returns tags and the other tags with their
 * commits. Selection then compares versions by number and leaves out prereleases.
 */
import { isResolvedCommit, isValidImageTag } from './images';

export interface ReleaseTag {
  tag: string;
  major: number;
  minor: number;
  patch: number;
  prerelease: string | null;
}

export interface Release {
  tag: string;
  commit: string;
}

/**
 * Accepts "v1.2.3" and "v1.2.3-rc.1", but not "1.2.3" or "v1.2".
 */
export function parseReleaseTag(tag: string): ReleaseTag | null {
  const match = /^v(\d+)\.(\d+)\.(\d+)(?:-([a-zA-Z\d.-]+))?$/.exec(tag);
  if (!match) return null;
  const [major = 0, minor = 0, patch = 0] = match.slice(1, 4).map(Number);
  return { tag, major, minor, patch, prerelease: match[4] ?? null };
}

/** Compares as strings: "rc.10" sorts before "rc.2". */
function comparePrereleases(a: string | null, b: string | null): number {
  if (a === b) return 0;
  // A final release sorts after its prereleases: "v1.0.0-rc.1" comes before "v1.0.0".
  if (a === null || b === null) return a === null ? 1 : -1;
  return a < b ? -1 : 1;
}

/**
 * A difference of 0 falls through to the next part, so "v1.10.0" sorts after "v1.9.5".
 */
export const compareReleaseTags = (a: ReleaseTag, b: ReleaseTag): number =>
  a.major - b.major ||
  a.minor - b.minor ||
  a.patch - b.patch ||
  comparePrereleases(a.prerelease, b.prerelease);

const TAG_REFERENCE = 'refs/tags/';
/** Suffix of the line with the commit of an annotated tag. */
const PEELED = '^{}';

function tagOf(reference: string | undefined): { tag: string; isPeeled: boolean } | undefined {
  if (!reference?.startsWith(TAG_REFERENCE)) return undefined;
  const isPeeled = reference.endsWith(PEELED);
  const tag = reference.slice(TAG_REFERENCE.length, isPeeled ? -PEELED.length : undefined);
  return isValidImageTag(tag) ? { tag, isPeeled } : undefined;
}

/**
 * An annotated tag has two lines, which give the same tag, so the set removes the repeat.
 */
export const parseLsRemoteTags = (output: string): string[] => [
  ...new Set(output.split('\n').flatMap((line) => tagOf(line.split('\t')[1]?.trim())?.tag ?? [])),
];

export function parseLsRemoteReleases(output: string): Release[] {
  const commits = new Map<string, { commit: string; isPeeled: boolean }>();
  for (const line of output.split('\n')) {
    const [commit = '', reference] = line.trim().split(/\s+/);
    const found = tagOf(reference);
    if (!found || !isResolvedCommit(commit)) continue;
    const { tag, isPeeled } = found;
    // For an annotated tag, the plain line has the hash of the tag object and the peeled line that
    // of the commit. The peeled one wins in either order.
    if (!commits.has(tag) || (isPeeled && !commits.get(tag)?.isPeeled))
      commits.set(tag, { commit, isPeeled });
  }
  return Array.from(commits, ([tag, { commit }]) => ({ tag, commit }));
}

export function selectLatestRelease<R extends { tag: string }>(releases: readonly R[]): R | null {
  let latest: { release: R; version: ReleaseTag } | undefined;
  for (const release of releases) {
    const version = parseReleaseTag(release.tag);
    if (!version || version.prerelease !== null) continue;
    // Of equal versions, the first stays. The caller gets its own object back, with any further
    // fields.
    if (!latest || compareReleaseTags(version, latest.version) > 0) latest = { release, version };
  }
  return latest?.release ?? null;
}

export const selectLatestReleaseTag = (tags: readonly string[]): string | null =>
  selectLatestRelease(tags.map((tag) => ({ tag })))?.tag ?? null;
