/*
 * Lists the files of a ZIP archive from its central directory and unpacks each one only on
 * request. `zipEntries` finds the end record, checks where the directory lies and goes through its
 * entries. Each listed file gets an `unpack` function that compares the local header, inflates the
 * data and verifies size and checksum. Damaged data is therefore reported by `unpack` and not
 * while listing, and `bytes` must stay unchanged until then.
 */
import { Inflate } from 'fflate';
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

const END_SIGNATURE = 0x06054b50;
const END_LENGTH = 22;
const MAX_COMMENT_LENGTH = 0xffff;
const ENTRY_SIGNATURE = 0x02014b50;
const ENTRY_LENGTH = 46;
const LOCAL_SIGNATURE = 0x04034b50;
const LOCAL_LENGTH = 30;

const STORED = 0;
const DEFLATED = 8;
const ENCRYPTED = 1;
const FILE_TYPE = 0xf000;
const REGULAR_FILE = 0x8000;

/**
 * Built on first use and then shared by all calls.
 */
let crcTable: Uint32Array | undefined;

function crc32(bytes: Uint8Array): number {
  crcTable ??= Uint32Array.from({ length: 256 }, (_, index) => {
    let value = index;
    for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
    return value;
  });
  let crc = 0xffffffff;
  for (const byte of bytes) crc = (crcTable[(crc ^ byte) & 0xff] as number) ^ (crc >>> 8);
  // The XOR gives a signed number. Without the shift, checksums from 0x80000000 up would never
  // equal the unsigned value in the directory.
  return (crc ^ 0xffffffff) >>> 0;
}

/** An entry of the central directory. */
interface ZipEntry {
  path: string;
  method: number;
  compressed: number;
  size: number;
  local: number;
  crc: number;
  rawName: Uint8Array;
}

/**
 * The offset matters if `bytes` is itself a part of a larger buffer.
 */
const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.length);

function findEnd(view: DataView): number {
  const last = view.byteLength - END_LENGTH;
  // Searches backwards, as a comment of up to 65,535 bytes may follow the record. If there are
  // fewer than 22 bytes, the loop doesn't run and the archive is rejected.
  for (let offset = last; offset >= Math.max(0, last - MAX_COMMENT_LENGTH); offset--)
    if (view.getUint32(offset, true) === END_SIGNATURE) return offset;
  throw unreadable();
}

function inflated(packed: Uint8Array, size: number): Uint8Array {
  const pieces: Uint8Array[] = [];
  let length = 0;
  feed(
    packed,
    new Inflate((piece) => {
      length += piece.length;
      // Stops as soon as the output exceeds the declared size. Output that is too short is
      // detected by the length check in `read`.
      if (length > size) throw unreadable();
      pieces.push(piece);
    }),
  );
  return concat(pieces, length);
}

/** Reads a ZIP archive. Sizes and checksums of the central directory are authoritative. */
export function zipEntries(bytes: Uint8Array, limits: ArchiveLimits): ArchiveFile[] {
  const view = viewOf(bytes);
  const end = findEnd(view);
  const count = view.getUint16(end + 10, true);
  const directorySize = view.getUint32(end + 12, true);
  const directory = view.getUint32(end + 16, true);
  // These maximum values mean that the real ones are in a ZIP64 record, which isn't supported.
  const isZip64 = count === 0xffff || directorySize === 0xffffffff || directory === 0xffffffff;
  if (isZip64) throw unreadable();
  if (count > limits.entries) throw tooLarge();
  const directoryEnd = directory + directorySize;
  if (directoryEnd > end) throw unreadable();

  const read = (entry: ZipEntry): Uint8Array | undefined => {
    const { local, compressed, size, rawName } = entry;
    // A file that is too large has no data but doesn't make the rest of the archive unreadable.
    if (size > limits.fileBytes) return undefined;
    if (isBomb(size, compressed, limits)) throw tooLarge();
    const name = local + LOCAL_LENGTH;
    const isSameEntry =
      view.getUint32(local, true) === LOCAL_SIGNATURE &&
      view.getUint16(local + 8, true) === entry.method &&
      view.getUint16(local + 26, true) === rawName.length &&
      rawName.every((byte, index) => bytes[name + index] === byte);
    // The extra field can have another length here than in the directory, so the local value
    // decides where the data starts.
    const start = name + rawName.length + view.getUint16(local + 28, true);
    if (!isSameEntry || start + compressed > directory) throw unreadable();
    const packed = bytes.subarray(start, start + compressed);
    // Stored data is a view of the archive's bytes, not a copy.
    const data = entry.method === STORED ? packed : inflated(packed, size);
    if (data.length !== size || crc32(data) !== entry.crc) throw unreadable();
    return data;
  };

  const files: ArchiveFile[] = [];
  const decoder = new TextDecoder();
  let offset = directory;
  for (let index = 0; index < count; index++) {
    const name = offset + ENTRY_LENGTH;
    // The position is checked first, so that the fixed fields are read only within the directory.
    if (name > directoryEnd || view.getUint32(offset, true) !== ENTRY_SIGNATURE) throw unreadable();
    const flags = view.getUint16(offset + 8, true);
    const method = view.getUint16(offset + 10, true);
    const nameLength = view.getUint16(offset + 28, true);
    const fileType = view.getUint16(offset + 40, true) & FILE_TYPE;
    const local = view.getUint32(offset + 42, true);
    const next =
      name + nameLength + view.getUint16(offset + 30, true) + view.getUint16(offset + 32, true);
    if (next > directoryEnd || local + LOCAL_LENGTH > directory) throw unreadable();

    // The raw bytes are kept for the comparison with the local header, since decoding can replace
    // invalid bytes.
    const rawName = bytes.subarray(name, name + nameLength);
    const path = safeArchivePath(decoder.decode(rawName));
    // A type of 0 means that no Unix mode was recorded. Links and directories that have one are
    // left out.
    const isFile = fileType === 0 || fileType === REGULAR_FILE;
    const isReadable = !(flags & ENCRYPTED) && (method === STORED || method === DEFLATED);
    if (path !== undefined && isFile && isReadable && !isNestedArchive(path)) {
      const entry: ZipEntry = {
        path,
        method,
        crc: view.getUint32(offset + 16, true),
        compressed: view.getUint32(offset + 20, true),
        size: view.getUint32(offset + 24, true),
        local,
        rawName,
      };
      files.push({ path, size: entry.size, unpack: () => read(entry) });
    }
    offset = next;
  }
  // The entries must fill the directory exactly. If the count is too low, `offset` stops early and
  // the archive is rejected.
  if (offset !== directoryEnd) throw unreadable();
  return files;
}
