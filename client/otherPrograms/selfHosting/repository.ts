/**
 * Turns free-form repository URLs and branch names into normalized values for git, or into an
 * object that carries an error message. Both the scp-like form and the https/ssh form go through
 * one parser, whose result serves two purposes: a URL to hand to git, and a host and path for
 * comparing repositories. The request validator chains the URL and branch checks and returns the
 * first refusal. Bad input is reported as a value rather than thrown, so callers must test for the
 * "error" key before reading anything else.
 */
export const OFFICIAL_REPO_URL = 'https://code.wemblix.example/wemblix/wemblix';
export const DEFAULT_UPDATE_BRANCH = 'main';
export const DEFAULT_UPDATE_REMOTE = 'origin';

const MAX_URL_LENGTH = 400;
const MAX_BRANCH_LENGTH = 200;

interface Refusal {
  error: string;
}
interface Repository {
  url: string;
  host: string;
  path: string;
}

/**
 * Tab, newline, NUL and the other low control characters sort at or below the space, so one
 * comparison covers them. U+007F (delete) lies above it and needs its own test.
 */
const hasBlankOrControl = (text: string): boolean =>
  Array.from(text).some((character) => character <= ' ' || character === '\u007f');

/** Requires at least an owner and a name, and allows only characters that are safe in a shell. */
function repositoryPath(text: string): string | undefined {
  // Dropping empty parts removes leading, trailing and doubled slashes, so "/a//b.git/" ends up as
  // "a/b.git".
  const parts = text.split('/').filter(Boolean);
  // "." and ".." consist of permitted characters and need a separate test. "%" is not permitted,
  // so a percent-encoded path such as "a/%62" is refused.
  const isSound = parts.every((part) => /^[\w.-]+$/.test(part) && part !== '.' && part !== '..');
  return parts.length >= 2 && isSound ? parts.join('/') : undefined;
}

const NO_PATH = { error: 'That does not look like a git repository path.' };

function parseUrl(text: string): URL | undefined {
  try {
    return new URL(text);
  } catch {
    return undefined;
  }
}

function parseRepository(input: string): Repository | Refusal {
  const text = input.trim();
  if (!text) return { error: 'A repository URL is required.' };
  if (text.length > MAX_URL_LENGTH) return { error: 'That repository URL is too long.' };
  if (hasBlankOrControl(text))
    return { error: 'A repository URL cannot contain spaces or control characters.' };
  if (text.startsWith('-')) return { error: 'A repository URL cannot start with a dash.' };

  const [, account, server = '', serverPath = ''] =
    /^([\w.-]+)@([\w.-]+):([^:]*)$/.exec(text) ?? [];
  if (account) {
    const path = repositoryPath(serverPath);
    return path ? { url: `${account}@${server}:${path}`, host: server, path } : NO_PATH;
  }

  const url = parseUrl(text);
  if (!url) return { error: 'Enter an https:// or ssh:// git URL.' };
  const { protocol, host, hostname, username, password } = url;
  if (protocol !== 'https:' && protocol !== 'ssh:')
    return { error: 'Only https:// and ssh:// git remotes are allowed.' };
  // ssh would parse a host that starts with a dash as an option.
  if (!hostname || hostname.startsWith('-')) return { error: 'That URL has no host.' };
  if (password || (username && protocol === 'https:'))
    return { error: 'Do not put credentials in the repository URL.' };
  if (username && !/^[\w.][\w.-]*$/.test(username))
    return { error: 'That SSH username has unsupported characters.' };
  if (url.search || url.hash)
    return { error: 'A repository URL cannot carry a query string or fragment.' };
  const path = repositoryPath(url.pathname);
  if (!path) return NO_PATH;
  // The URL keeps an explicit port through host, while the host field used for comparison holds
  // the bare hostname. The URL parser drops the default port 443 of https but keeps ":22" on ssh.
  return { url: `${protocol}//${username && `${username}@`}${host}/${path}`, host: hostname, path };
}

/** Returns the URL in the form that is passed to git, or an error. */
export function normalizeRepoUrl(text: string): { url: string } | Refusal {
  const repository = parseRepository(text);
  return 'error' in repository ? repository : { url: repository.url };
}

/** Equal for all URLs of the same repository. */
export function repoIdentity(url: string): string | null {
  const repository = parseRepository(url);
  if ('error' in repository) return null;
  return `${repository.host}/${repository.path}`.replace(/\.git$/, '').toLowerCase();
}

export const isOfficialRepoUrl = (url: string): boolean => {
  const identity = repoIdentity(url);
  return identity !== null && identity === repoIdentity(OFFICIAL_REPO_URL);
};

/** Returns the branch name, or an error if git would reject it. */
export function normalizeUpdateBranch(text: string): { branch: string } | Refusal {
  const branch = text.trim();
  if (!branch) return { error: 'A branch name is required.' };
  if (branch.length > MAX_BRANCH_LENGTH) return { error: 'That branch name is too long.' };
  const refused = { error: 'That branch name has characters git rejects.' };
  if (hasBlankOrControl(branch) || /[\s~^:?*[\\]/.test(branch)) return refused;
  if (branch.startsWith('-')) return { error: 'A branch name cannot start with a dash.' };
  // The rules for "." and ".lock" apply to each part between slashes, so "a.lock/b" is refused as
  // well as "b.lock". An empty part means a leading, trailing or doubled slash.
  const isRejected =
    branch === '@' ||
    /\.\.|@\{|\.$/.test(branch) ||
    branch.split('/').some((part) => !part || part.startsWith('.') || part.endsWith('.lock'));
  return isRejected ? refused : { branch };
}

export interface UpdateRequest {
  repoUrl: string;
  branch: string;
  official: boolean;
}

export function validateUpdateRequest(input: {
  repoUrl?: unknown;
  branch?: unknown;
}): { request: UpdateRequest } | Refusal {
  if (typeof input.repoUrl !== 'string') return { error: 'A repository URL is required.' };
  if (typeof input.branch !== 'string') return { error: 'A branch is required.' };
  const repository = normalizeRepoUrl(input.repoUrl);
  if ('error' in repository) return repository;
  const branch = normalizeUpdateBranch(input.branch);
  if ('error' in branch) return branch;
  const { url } = repository;
  // The official flag is computed here from the normalized URL and is not read from the input.
  return { request: { repoUrl: url, official: isOfficialRepoUrl(url), ...branch } };
}
