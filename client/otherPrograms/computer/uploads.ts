import { inferAttachmentMimeType } from '../../src/attachments';
import { textBoundary, truncatePlainText, utf8Length } from '../../src/text';

const MIB = 1_048_576;
export const COMPUTER_UPLOAD_DEFAULT_BYTES = 1024 * MIB;
export const COMPUTER_UPLOAD_CEILING_BYTES = 4096 * MIB;
export const COMPUTER_UPLOAD_REQUEST_TIMEOUT_MS = 1_800_000;
export const COMPUTER_UPLOAD_FOLDER = 'uploads';

const MAX_NAME_BYTES = 255;
/** In UTF-16 code units, with the dot. Longer endings count as part of the name. */
const MAX_EXTENSION_LENGTH = 16;

const MEDIA_EXTENSIONS: ReadonlySet<string> = new Set(
  `.mp4 .m4v .mov .webm .mkv .avi .mpg .mpeg .3gp .mts .m2ts .wmv .flv
  .mp3 .wav .ogg .oga .opus .m4a .aac .flac .aif .aiff .wma`.split(/\s+/),
);

/** The maximum file size, from the environment of the server. */
export function computerUploadSizeFromEnv(env: Record<string, string | undefined>): number {
  const setting = env.COMPUTER_UPLOAD_MAX_SIZE_MB?.trim();
  if (!setting) return COMPUTER_UPLOAD_DEFAULT_BYTES;
  const bytes = /^\d+$/.test(setting) ? Number(setting) * MIB : 0;
  if (bytes > 0 && bytes <= COMPUTER_UPLOAD_CEILING_BYTES) return bytes;
  throw new Error(
    'COMPUTER_UPLOAD_MAX_SIZE_MB must be a positive integer number of MiB, at most 4096',
  );
}

const isControlCharacter = (character: string) => character <= '\u001f' || character === '\u007f';

/** Converts a name sent by a client into a safe file name; null if nothing usable is left. */
export function computerUploadFileName(sent: string): string | null {
  const last = sent.replaceAll('\\', '/').split('/').at(-1) ?? '';
  const name = [...last]
    .filter((character) => !isControlCharacter(character))
    .join('')
    .trim();
  if (/^\.*$/.test(name)) return null;
  if (utf8Length(name) <= MAX_NAME_BYTES) return name;

  const dot = name.lastIndexOf('.');
  const hasExtension = dot > 0 && name.length - dot <= MAX_EXTENSION_LENGTH;
  const extension = hasExtension ? name.slice(dot) : '';
  // A character has at least one byte.
  let stem = truncatePlainText(hasExtension ? name.slice(0, dot) : name, MAX_NAME_BYTES);
  while (stem && utf8Length(stem + extension) > MAX_NAME_BYTES)
    stem = stem.slice(0, textBoundary(stem, stem.length - 1));
  return stem ? stem + extension : null;
}

export function isComputerUploadName(name: string): boolean {
  const extension = /\.[^.]*$/.exec(name)?.[0].toLowerCase();
  if (extension === undefined) return false;
  return MEDIA_EXTENSIONS.has(extension) || inferAttachmentMimeType(name) !== null;
}

/** The path of an uploaded file. Throws if a name would lead out of the folder. */
export function computerUploadPath(folder: string, name: string): string {
  for (const segment of [folder, name])
    if (/^\.{0,2}$|[/\\]/.test(segment)) throw new Error('An upload needs a plain folder and name');
  return [COMPUTER_UPLOAD_FOLDER, folder, name].join('/');
}
