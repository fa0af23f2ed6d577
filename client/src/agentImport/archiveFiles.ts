import { AgentImportArchiveError, unreadable } from './archiveError';

// What ZIP and tar archives have in common.

export interface ArchiveLimits {
  archiveBytes: number;
  entries: number;
  fileBytes: number;
  /** Handed out by one opened archive, all in all. */
  readBytes: number;
  /** Kept in memory of a tar archive. */
  retainedBytes: number;
  inflatedBytes: number;
  /** Unpacked against packed size, beyond the first MiB. */
  ratio: number;
}

const MIB = 1024 * 1024;

export const AGENT_IMPORT_ARCHIVE_LIMITS: Readonly<ArchiveLimits> = {
  archiveBytes: 256 * MIB,
  entries: 50_000,
  fileBytes: MIB,
  readBytes: 8 * MIB,
  retainedBytes: 64 * MIB,
  inflatedBytes: 512 * MIB,
  ratio: 200,
};

export interface ArchiveFile {
  path: string;
  size: number;
  /** What was kept of the file while the archive was unpacked. */
  data?: Uint8Array;
  /** Unpacks the file now; nothing if it is too large. */
  unpack?: () => Uint8Array | undefined;
}

/** Does the size betray an archive that was made to swell? */
export const isBomb = (unpacked: number, packed: number, { ratio }: ArchiveLimits): boolean =>
  unpacked > MIB && unpacked > packed * ratio;

/**
 * The path of a file in an archive, cleaned; nothing for a folder. A name that could lead out of the
 * archive spoils all of it.
 */
export function safeArchivePath(name: string): string | undefined {
  if (/[\0\\]|^\/|^[a-z]:/i.test(name)) throw unreadable();
  const parts = name.split('/').filter((part) => part !== '' && part !== '.');
  if (parts.includes('..')) throw unreadable();
  return name.endsWith('/') || !parts.length ? undefined : parts.join('/');
}

/** An archive within the archive; they are never opened. */
export const isNestedArchive = (path: string): boolean =>
  /\.(?:zip|tar|tgz|gz|bz2|xz|7z|rar)$/i.test(path);

const PIECE_LENGTH = 16_384;

/** Hands bytes to a decompressor bit by bit, so that its output can be stopped in time. */
export function feed(
  bytes: Uint8Array,
  decompressor: { push(piece: Uint8Array, isLast: boolean): void },
): void {
  try {
    let start = 0;
    do {
      const end = start + PIECE_LENGTH;
      decompressor.push(bytes.subarray(start, end), end >= bytes.length);
      start = end;
    } while (start < bytes.length);
  } catch (error) {
    throw error instanceof AgentImportArchiveError ? error : unreadable(error);
  }
}

export function concat(pieces: readonly Uint8Array[], length: number): Uint8Array {
  const joined = new Uint8Array(length);
  let offset = 0;
  for (const piece of pieces) {
    joined.set(piece, offset);
    offset += piece.length;
  }
  return joined;
}
