import { fieldsOf, isRecord } from '../../src/state/fields';
import { unreadable } from './archiveError';
import { type ArchiveFile, safeArchivePath } from './archiveFiles';

// Backups use different directory layouts. A layout maps archive paths to the agent's home
// directory.

/** Returns undefined for files that are not part of the agent. */
type ArchiveLayout = (path: string) => string | undefined;

const below = (folder: string, path: string): string | undefined =>
  path.startsWith(`${folder}/`) ? path.slice(folder.length + 1) : undefined;

/** Returns a function that checks by binary search whether a directory contains any path. */
function folderLookup(paths: readonly string[]): (folder: string) => boolean {
  const sorted = [...paths].sort();
  return (folder) => {
    const prefix = `${folder}/`;
    let low = 0;
    let high = sorted.length;
    while (low < high) {
      const middle = (low + high) >>> 1;
      if ((sorted[middle] as string) < prefix) low = middle + 1;
      else high = middle;
    }
    return sorted[low]?.startsWith(prefix) ?? false;
  };
}

function withoutFinalSlashes(path: string): string {
  let end = path.length;
  while (path[end - 1] === '/') end--;
  return path.slice(0, end);
}

function jsonIn(data: Uint8Array): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(data));
  } catch {
    return undefined;
  }
}

/** The locations of the home directory and an external workspace, from the backup's manifest. */
function openClawRoots(
  archiveRoot: string,
  data: Uint8Array,
  paths: readonly string[],
): { home: string; workspace?: string } | undefined {
  const manifest = fieldsOf(jsonIn(data));
  if (manifest.schemaVersion !== 1 || !Array.isArray(manifest.assets)) return undefined;
  if (manifest.archiveRoot !== undefined && manifest.archiveRoot !== archiveRoot)
    throw unreadable();

  const assets = manifest.assets.filter(isRecord).flatMap(({ kind, archivePath }) => {
    if (typeof archivePath !== 'string') return [];
    const path = safeArchivePath(withoutFinalSlashes(archivePath));
    const isInside = path === undefined || below(archiveRoot, path) !== undefined;
    return [{ kind, path: isInside ? path : `${archiveRoot}/${path}` }];
  });
  const home = assets.find(({ kind }) => kind === 'state')?.path;
  if (home === undefined) return undefined;

  const holdsFiles = folderLookup(paths);
  const files = new Set(paths);
  const isThere = ({ kind, path }: (typeof assets)[number]) =>
    path !== undefined && (holdsFiles(path) || (kind === 'config' && files.has(path)));
  if (!assets.every(isThere)) throw unreadable();
  const workspace = assets.find(
    ({ kind, path }) => kind === 'workspace' && path && below(home, path) === undefined,
  )?.path;
  return { home, workspace };
}

const OPENCLAW_CONFIG = /(?:^|\/)openclaw\.json$/;

export function archiveLayout(files: readonly ArchiveFile[]): ArchiveLayout {
  const paths = files.map(({ path }) => path);
  const manifest = files.find(({ path, data }) => data && /^[^/]+\/manifest\.json$/.test(path));
  const roots =
    manifest?.data &&
    openClawRoots(manifest.path.slice(0, manifest.path.indexOf('/')), manifest.data, paths);
  if (roots)
    return (path) => {
      const inHome = below(roots.home, path);
      if (inHome !== undefined) return `.openclaw/${inHome}`;
      const inWorkspace = roots.workspace && below(roots.workspace, path);
      return inWorkspace ? `.openclaw/workspace/${inWorkspace}` : undefined;
    };

  const config = paths
    .filter((path) => OPENCLAW_CONFIG.test(path))
    .reduce<string | undefined>(
      (shortest, path) => (shortest && shortest.length <= path.length ? shortest : path),
      undefined,
    );
  if (config) {
    const base = config.replace(OPENCLAW_CONFIG, '');
    return (path) => {
      const inHome = base ? below(base, path) : path;
      return inHome === undefined ? undefined : `.openclaw/${inHome}`;
    };
  }

  const isHermes = paths.some(
    (path) => path === 'config.yaml' || path === 'SOUL.md' || path.startsWith('memories/'),
  );
  return isHermes ? (path) => `.hermes/${path}` : (path) => path;
}
