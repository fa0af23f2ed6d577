import { AgentImportArchiveError, unreadable } from './archiveError';

// Limits and helpers for both ZIP and tar archives.

export interface ArchiveLimits {
  archiveBytes: number;
  entries: number;
  fileBytes: number;
  /** The total that can be read from one opened archive. */
  readBytes: number;
  /** The total that is kept in memory from a tar archive. */
  retainedBytes: number;
  inflatedBytes: number;
  /** The maximum compression ratio, checked after the first MiB. */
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
  /** Set for files of a tar archive that were kept while it was decompressed. */
  data?: Uint8Array;
  /** Set for files of a ZIP archive. Returns undefined if the file is too large. */
  unpack?: () => Uint8Array | undefined;
}

/** Detects decompression bombs by their compression ratio. */
export const isBomb = (unpacked: number, packed: number, { ratio }: ArchiveLimits): boolean =>
  unpacked > MIB && unpacked > packed * ratio;

/**
 * Normalizes the path of an archive entry. Returns undefined for a directory. Throws for an unsafe
 * path, such as one with "..", since the whole archive is then suspect.
 */
export function safeArchivePath(name: string): string | undefined {
  if (/[\0\\]|^\/|^[a-z]:/i.test(name)) throw unreadable();
  const parts = name.split('/').filter((part) => part !== '' && part !== '.');
  if (parts.includes('..')) throw unreadable();
  return name.endsWith('/') || !parts.length ? undefined : parts.join('/');
}

/** Nested archives are never opened. */
export const isNestedArchive = (path: string): boolean =>
  /\.(?:zip|tar|tgz|gz|bz2|xz|7z|rar)$/i.test(path);

const PIECE_LENGTH = 16_384;

/** Passes the bytes in chunks, so that the decompressor's output can be aborted in time. */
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
