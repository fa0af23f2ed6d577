/*
 * Reads a gzip-compressed tar archive in a single pass and lists its regular files. `tarEntries`
 * feeds the compressed bytes to fflate, counts each inflated piece against the limits and passes
 * it to `TarStream`. The stream moves between header, data and padding, and holds its position in
 * fields because a piece can end anywhere. Files are listed with their size as soon as their
 * header is read, but only those worth keeping get data. `finish` must follow the last piece,
 * since only it detects a missing end.
 */
import { Gunzip } from 'fflate';
import { tooLarge, unreadable } from './archiveError';
import {
  type ArchiveFile,
  type ArchiveLimits,
  concat,
  feed,
  isBomb,
  isNestedArchive,
  safeArchivePath,
} from './archiveFiles';
import { AGENT_IMPORT_CONFIG_FILES } from './configFiles';
import { AGENT_FILE_NAMES, baseName } from './homePaths';

const BLOCK_LENGTH = 512;
/** Checksum and length at the end of a gzip file. */
const GZIP_END_BYTES = 8;
const MAX_EXTENSION_BYTES = 65_536;

const KEPT_NAMES: ReadonlySet<string> = new Set([
  'SKILL.md',
  'manifest.json',
  ...[...AGENT_FILE_NAMES, ...AGENT_IMPORT_CONFIG_FILES].map(baseName),
]);
const FOREIGN_FOLDERS: ReadonlySet<string> = new Set([
  'node_modules',
  '.git',
  '.venv',
  'venv',
  'site-packages',
]);

/** The archive is decompressed once, front to back, so possibly needed files must be kept. */
const isWorthKeeping = (path: string): boolean =>
  (KEPT_NAMES.has(baseName(path)) || /(?:^|\/)(?:memory|memories)\/[^/]+\.md$/.test(path)) &&
  !isNestedArchive(path) &&
  !path.split('/').some((part) => FOREIGN_FOLDERS.has(part));

const decoder = new TextDecoder();

/**
 * The text ends at the first NUL byte. A value that fills the whole field has none, so then all
 * bytes count.
 */
function textField(bytes: Uint8Array, start: number, length: number): string {
  const field = bytes.subarray(start, start + length);
  const end = field.indexOf(0);
  return decoder.decode(end < 0 ? field : field.subarray(0, end));
}

/**
 * Returns undefined for a blank field, which `sizeIn` treats as 0 and `hasValidChecksum` as a
 * mismatch. For example, '00000000017' gives 15.
 */
function octalField(header: Uint8Array, start: number, length: number): number | undefined {
  const digits = textField(header, start, length).replace(/^ +| +$/g, '');
  if (digits && !/^[0-7]+$/.test(digits)) throw unreadable();
  return digits ? Number.parseInt(digits, 8) : undefined;
}

function sizeIn(header: Uint8Array): number {
  const first = header[124] as number;
  // A set high bit in the first byte means that the size is a binary big-endian number instead of
  // octal text. If the last two bytes are 1 and 0 and the others are empty, the size is 256.
  if (first < 0x80) return octalField(header, 124, 12) ?? 0;
  let size = first & 0x7f;
  for (const byte of header.subarray(125, 136)) size = size * 256 + byte;
  if (size > Number.MAX_SAFE_INTEGER) throw tooLarge();
  return size;
}

function hasValidChecksum(header: Uint8Array): boolean {
  let sum = 0;
  for (const byte of header) sum += byte;
  // The checksum field itself counts as eight spaces.
  for (const byte of header.subarray(148, 156)) sum += 32 - byte;
  return octalField(header, 148, 8) === sum;
}

/** Reads the path from a PAX header. Its records are lines of the form "length key=value". */
function paxPath(data: Uint8Array): string | undefined {
  let path: string | undefined;
  for (let start = 0; start < data.length; ) {
    const space = data.indexOf(32, start);
    // Prevents parsing an overlong number.
    const digits = space < 0 || space - start > 8 ? '' : textField(data, start, space - start);
    const end = start + Number(digits);
    // The length covers the whole record, including its own digits and the line feed: "12
    // path=a/b" plus a line feed is 12 bytes. Since the first digit can't be 0, `start` moves
    // forward with each record and the loop ends.
    if (!/^[1-9]\d*$/.test(digits) || end > data.length || data[end - 1] !== 10) throw unreadable();
    const record = decoder.decode(data.subarray(space + 1, end - 1));
    const equals = record.indexOf('=');
    if (equals < 1) throw unreadable();
    // If there are several `path` records, the last one wins.
    if (record.slice(0, equals) === 'path') path = record.slice(equals + 1);
    start = end;
  }
  return path;
}

/** Parses a tar archive from chunks of any length. */
class TarStream {
  private readonly header = new Uint8Array(BLOCK_LENGTH);
  private headerFill = 0;
  /** Remaining bytes of the current entry's data. */
  private remaining = 0;
  /**
   * Bytes to skip after the data, up to the next block boundary.
   */
  private padding = 0;
  private current: { kind: 'pax' | 'longname' | 'skip' } | { kind: 'file'; file: ArchiveFile } = {
    kind: 'skip',
  };
  /**
   * Whether the data of the current entry is collected in `buffer` or only counted.
   */
  private keep = false;
  private buffer: Uint8Array[] = [];
  private bufferSize = 0;
  /** The name of the next file, from an extension header. */
  private nextName: string | undefined;
  /**
   * Number of headers read, including extension headers, so these use up the entry limit as well.
   */
  private count = 0;
  /**
   * Sum of the sizes of all kept files, which limits the memory for their data.
   */
  private retained = 0;
  private ended = false;

  constructor(
    private readonly files: ArchiveFile[],
    private readonly limits: ArchiveLimits,
  ) {}

  push(piece: Uint8Array): void {
    let offset = 0;
    // Each pass consumes at least one byte of the data, the padding or the next header, in this
    // order. Whatever follows the end marker is ignored.
    while (offset < piece.length && !this.ended) {
      const rest = piece.length - offset;
      let length: number;
      if (this.remaining) {
        length = Math.min(this.remaining, rest);
        // Copy the data, since a subarray would keep the whole chunk in memory.
        if (this.keep) this.buffer.push(piece.slice(offset, offset + length));
        this.bufferSize += length;
        this.remaining -= length;
        if (!this.remaining) this.endData();
      } else if (this.padding) {
        length = Math.min(this.padding, rest);
        this.padding -= length;
      } else {
        length = Math.min(BLOCK_LENGTH - this.headerFill, rest);
        this.header.set(piece.subarray(offset, offset + length), this.headerFill);
        this.headerFill += length;
        if (this.headerFill === BLOCK_LENGTH) {
          this.headerFill = 0;
          this.readHeader();
        }
      }
      offset += length;
    }
  }

  finish(): void {
    if (!this.ended) throw unreadable();
  }

  private readHeader(): void {
    const { header, limits } = this;
    // A block of zeros counts as the end only where a header is expected, not within data. An
    // archive that ends before its first entry is rejected.
    if (header.every((byte) => byte === 0)) {
      if (!this.count) throw unreadable();
      this.ended = true;
      return;
    }
    if (!hasValidChecksum(header)) throw unreadable();
    if (++this.count > limits.entries) throw tooLarge();

    const size = sizeIn(header);
    this.remaining = size;
    // A size of 700 leaves 188 bytes in its last block and needs 324 bytes of padding. The outer
    // remainder turns 512 into 0 when the data fills its blocks exactly.
    this.padding = (BLOCK_LENGTH - (size % BLOCK_LENGTH)) % BLOCK_LENGTH;
    const type = String.fromCharCode(header[156] as number);
    if (type === 'x' || type === 'L') {
      this.current = { kind: type === 'x' ? 'pax' : 'longname' };
      this.keep = size <= MAX_EXTENSION_BYTES;
    } else {
      this.readFileHeader(type, size);
      // An extension name applies to one entry. It is cleared even if that entry is skipped, or it
      // would rename a later file.
      this.nextName = undefined;
    }
    // `push` calls `endData` only after consuming data, so an empty entry must be completed here.
    if (!size) this.endData();
  }

  private readFileHeader(type: string, size: number): void {
    const { header, limits } = this;
    this.current = { kind: 'skip' };
    this.keep = false;
    const isFile = type === '0' || type === '\0' || type === '7';
    if (!isFile && type !== '5') return;

    const prefix = textField(header, 257, 5) === 'ustar' ? textField(header, 345, 155) : '';
    const name = textField(header, 0, 100);
    // A name from an extension header takes precedence over the header's own fields, which hold at
    // most 100 bytes of name and 155 of prefix.
    const path = safeArchivePath(this.nextName ?? (prefix ? `${prefix}/${name}` : name));
    if (!isFile || path === undefined) return;
    const file: ArchiveFile = { path, size };
    this.files.push(file);
    // This is the same object as in `files`, so `endData` can add the data to the listed file
    // later.
    this.current = { kind: 'file', file };
    this.keep = size <= limits.fileBytes && isWorthKeeping(path);
    // Counts the size from the header, so the limit applies before any of the data is buffered.
    if (this.keep) this.retained += size;
    if (this.retained > limits.retainedBytes) throw tooLarge();
  }

  private endData(): void {
    // Both values are read before the reset below, which must also happen for skipped entries so
    // that the next one starts with an empty buffer.
    const { current, keep } = this;
    const data = keep ? concat(this.buffer, this.bufferSize) : undefined;
    this.current = { kind: 'skip' };
    this.keep = false;
    this.buffer = [];
    this.bufferSize = 0;
    if (!data) return;
    if (current.kind === 'file') current.file.data = data;
    else if (current.kind === 'pax') this.nextName = paxPath(data);
    else if (current.kind === 'longname') this.nextName = textField(data, 0, data.length);
  }
}

export function tarEntries(bytes: Uint8Array, limits: ArchiveLimits): ArchiveFile[] {
  const files: ArchiveFile[] = [];
  const stream = new TarStream(files, limits);
  let inflated = 0;
  feed(
    // fflate ignores the trailer, so it would accept a truncated file. Without the trailer,
    // truncation cuts the compressed data, which is detected.
    bytes.subarray(0, -GZIP_END_BYTES),
    new Gunzip((piece) => {
      // The check runs on the growing total before the piece is parsed, so decompression stops
      // soon after a limit is exceeded.
      inflated += piece.length;
      if (inflated > limits.inflatedBytes || isBomb(inflated, bytes.length, limits))
        throw tooLarge();
      stream.push(piece);
    }),
  );
  stream.finish();
  return files;
}
