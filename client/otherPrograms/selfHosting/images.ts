/**
 * Names and checks the container images of a server. Tags come in two families: "local" and
 * "local-" plus a commit for images built on the spot, and "sha-" plus a commit. The builders
 * throw on unusable input, while rollbackTarget returns its error as a value.
 */
const IMAGE_REGISTRY = 'registry.wemblix.example';
export const PUBLISHED_IMAGE_REPO = 'wemblix/wemblix';
export const OFFICIAL_SERVER_IMAGE = `${IMAGE_REGISTRY}/${PUBLISHED_IMAGE_REPO}/app`;
export const OFFICIAL_UPDATER_IMAGE = `${IMAGE_REGISTRY}/${PUBLISHED_IMAGE_REPO}/updater`;

export const LOCAL_IMAGE_TAG = 'local';
/** Used if no tag is configured. */
export const DEFAULT_IMAGE_TAG = LOCAL_IMAGE_TAG;
export const IMAGE_TAG_ENV = 'WEMBLET_IMAGE_TAG';
export const PREVIOUS_IMAGE_TAG_ENV = 'WEMBLET_IMAGE_TAG_PREVIOUS';

const MAX_NAME_LENGTH = 200;
const REGISTRY_HOST = /^[a-z\d]+(?:[.-][a-z\d]+)*(?::\d{1,5})?$/;
const NAME_PART = /^[a-z\d]+(?:[._-][a-z\d]+)*$/;
const RESOLVED_COMMIT = /^[\da-f]{40,64}$/;

/**
 * Allows 128 characters at most and no leading dot or hyphen.
 */
export const isValidImageTag = (tag: string): boolean => /^\w[\w.-]{0,127}$/.test(tag);

export function isValidImageName(name: string): boolean {
  const [first = '', ...others] = name.split('/');
  // The first part is a host if it has a dot or a port, as in "localhost:5000/app". In
  // "wemblix/app" it is an ordinary name part, which may contain underscores but no port.
  const hasHost = others.length > 0 && /[.:]/.test(first);
  return (
    name.length <= MAX_NAME_LENGTH &&
    (hasHost ? REGISTRY_HOST : NAME_PART).test(first) &&
    others.every((part) => NAME_PART.test(part))
  );
}

/**
 * Needs a full hash in lower case. Branch names and short hashes fail.
 */
export const isResolvedCommit = (text: string): boolean => RESOLVED_COMMIT.test(text);

export function imageRef(name: string, tag: string): string {
  if (!isValidImageName(name)) throw new Error(`Refusing an unusable image name: ${name}`);
  if (!isValidImageTag(tag)) throw new Error(`Refusing an unusable image tag: ${tag}`);
  return `${name}:${tag}`;
}

/**
 * Keeps the prefix that isLocalImageTag looks for, so the result counts as local.
 */
export function forkImageTag(commit: string): string {
  if (!isResolvedCommit(commit)) throw new Error('A fork build needs a resolved commit to tag.');
  return `${LOCAL_IMAGE_TAG}-${commit}`;
}

export function commitImageTag(commit: string): string {
  if (!isResolvedCommit(commit)) throw new Error('A commit tag needs a resolved commit.');
  return `sha-${commit}`;
}

export const isLocalImageTag = (tag: string): boolean =>
  tag === LOCAL_IMAGE_TAG || tag.startsWith(`${LOCAL_IMAGE_TAG}-`);

export function rollbackTarget(tags: {
  previousTag?: string | null;
  currentTag?: string | null;
}): { tag: string } | { error: string } {
  const { previousTag, currentTag } = tags;
  if (!previousTag)
    return { error: 'No previous image tag was recorded, so there is nothing to roll back to.' };
  if (!isValidImageTag(previousTag))
    return { error: 'The recorded previous image tag is not a usable tag.' };
  // If the current tag is unknown, this check passes and the rollback is allowed.
  if (previousTag === currentTag)
    return { error: 'The previous image tag is the one already running.' };
  return { tag: previousTag };
}
