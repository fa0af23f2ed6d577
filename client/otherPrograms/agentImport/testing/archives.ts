/*
 * Builds ZIP files and gzip-compressed tar files in memory from short descriptions. Fields that
 * are left out get values that fit the content, while overrides are written as they are, so a test
 * can falsify a single header field. `zipOf` collects local headers and directory entries side by
 * side and joins them at the end. `tarOf` joins the blocks from `tarEntry`, adds the end marker
 * and compresses the result.
 */
import { crc32, deflateRawSync, gzipSync } from 'node:zlib';

// Creates archives at the byte level, so that tests can write invalid headers.

interface ZipFile {
  path: string;
  content?: string | Uint8Array;
  method?: number;
  flags?: number;
  unixMode?: number;
  /** The size in the central directory. */
  size?: number;
  crc?: number;
  /** The name in the local header. */
  localName?: string;
  /** The index of another file whose data this entry refers to. */
  sharesDataOf?: number;
}

interface ZipOptions {
  comment?: number;
  /**
   * Replaces the number of entries in the end record, which can then differ from the entries
   * written.
   */
  count?: number;
  trailing?: number;
}

export function zipOf(files: readonly ZipFile[], options: ZipOptions = {}): Uint8Array {
  const locals: Buffer[] = [];
  const directory: Buffer[] = [];
  const offsets: number[] = [];
  let offset = 0;
  for (const file of files) {
    const content = Buffer.from(file.content ?? '');
    const method = file.method ?? 8;
    // Any method other than 8 leaves the content uncompressed, but its number still goes into both
    // headers.
    const data = method === 8 ? deflateRawSync(content) : content;
    const name = Buffer.from(file.path);
    const localName = Buffer.from(file.localName ?? file.path);

    // The index must refer to an earlier file, since `offsets` holds only those handled so far.
    // For a later one, the entry gets its own data.
    const shared = file.sharesDataOf === undefined ? undefined : offsets[file.sharesDataOf];
    offsets.push(shared ?? offset);
    if (shared === undefined) {
      // The checksum and sizes stay zero here, because `zipEntries` takes them from the central
      // directory.
      const local = Buffer.alloc(30);
      local.writeUInt32LE(0x04034b50, 0);
      local.writeUInt16LE(method, 8);
      local.writeUInt16LE(localName.length, 26);
      locals.push(local, localName, data);
      offset += 30 + localName.length + data.length;
    }

    const entry = Buffer.alloc(46);
    entry.writeUInt32LE(0x02014b50, 0);
    entry.writeUInt16LE(file.flags ?? 0, 8);
    entry.writeUInt16LE(method, 10);
    entry.writeUInt32LE(file.crc ?? crc32(content), 16);
    entry.writeUInt32LE(data.length, 20);
    entry.writeUInt32LE(file.size ?? content.length, 24);
    entry.writeUInt16LE(name.length, 28);
    entry.writeUInt16LE(file.unixMode ?? 0, 40);
    entry.writeUInt32LE(offsets.at(-1) as number, 42);
    directory.push(entry, name);
  }
  const entries = Buffer.concat(directory);
  const end = Buffer.alloc(22 + (options.comment ?? 0) + (options.trailing ?? 0));
  end.writeUInt32LE(0x06054b50, 0);
  end.writeUInt16LE(options.count ?? files.length, 10);
  end.writeUInt32LE(entries.length, 12);
  // After the loop, `offset` is the length of all local parts and thus the start of the directory.
  end.writeUInt32LE(offset, 16);
  return Buffer.concat([...locals, entries, end]);
}

interface TarFile {
  path: string;
  content?: string | Uint8Array;
  type?: string;
  prefix?: string;
  /** The size in the header. */
  size?: string;
}

const padded = (bytes: Buffer): Buffer =>
  Buffer.concat([bytes, Buffer.alloc((512 - (bytes.length % 512)) % 512)]);

function tarEntry({ path, content = '', type = '0', prefix = '', size }: TarFile): Buffer {
  const data = Buffer.from(content);
  const header = Buffer.alloc(512);
  header.write(path.slice(0, 100), 0);
  // Latin-1 writes each character up to U+00FF as one byte, so `size` can also contain a binary
  // number.
  header.write(size ?? data.length.toString(8).padStart(11, '0'), 124, 'latin1');
  // The checksum is calculated with spaces in its own field, so they must be there before the sum
  // and are overwritten afterwards.
  header.write(' '.repeat(8), 148);
  header.write(type, 156);
  header.write('ustar\0', 257);
  header.write(prefix, 345);
  const sum = header.reduce((total, byte) => total + byte, 0);
  header.write(`${sum.toString(8).padStart(6, '0')}\0 `, 148);
  return Buffer.concat([header, padded(data)]);
}

/** The length prefix of a record includes itself. */
export function paxRecord(key: string, value: string): string {
  const rest = Buffer.byteLength(` ${key}=${value}\n`);
  let length = rest;
  // More digits make the record longer, so this repeats until the length fits. With a `rest` of
  // 98, it goes from 98 to 100 and then to 101, which has three digits and is final.
  while (length !== rest + `${length}`.length) length = rest + `${length}`.length;
  return `${length} ${key}=${value}\n`;
}

/**
 * The default `end` is two blocks of zeros. With 0, the archive has no end marker.
 */
export const tarOf = (files: readonly TarFile[], end = 1024): Uint8Array =>
  gzipSync(Buffer.concat([...files.map(tarEntry), Buffer.alloc(end)]));
