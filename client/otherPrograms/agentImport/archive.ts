import { tooLarge, unreadable } from './archiveError';
import { AGENT_IMPORT_ARCHIVE_LIMITS, type ArchiveFile, type ArchiveLimits } from './archiveFiles';
import { archiveLayout } from './archiveLayout';
import { tarEntries } from './tarArchive';
import { zipEntries } from './zipArchive';

/** An opened backup. Its paths are relative to the agent's home directory. */
export interface AgentImportArchive {
  paths: string[];
  size(path: string): number | undefined;
  /** Returns the text of a file. Throws if it is too large or corrupted. */
  read(path: string): string;
}

/** Opens a ZIP or tar.gz backup. Throws an `AgentImportArchiveError` if it can't be read. */
export function openAgentImportArchive(
  bytes: Uint8Array,
  limits: ArchiveLimits = AGENT_IMPORT_ARCHIVE_LIMITS,
): AgentImportArchive {
  if (bytes.length > limits.archiveBytes) throw tooLarge();
  const startsWith = (first: number, second: number) => bytes[0] === first && bytes[1] === second;
  let entries: ArchiveFile[];
  if (startsWith(0x50, 0x4b)) entries = zipEntries(bytes, limits);
  else if (startsWith(0x1f, 0x8b)) entries = tarEntries(bytes, limits);
  else throw unreadable();

  const layout = archiveLayout(entries);
  const files = new Map<string, ArchiveFile>();
  for (const file of entries) {
    const path = layout(file.path);
    if (path === undefined) continue;
    if (files.has(path)) throw unreadable();
    files.set(path, file);
  }

  const texts = new Map<string, string>();
  let bytesRead = 0;
  return {
    paths: [...files.keys()],
    size: (path) => files.get(path)?.size,
    read(path) {
      const known = texts.get(path);
      if (known !== undefined) return known;
      const file = files.get(path);
      const data = file?.data ?? file?.unpack?.();
      if (!data) throw tooLarge();
      bytesRead += data.length;
      if (bytesRead > limits.readBytes) throw tooLarge();
      const text = new TextDecoder().decode(data);
      texts.set(path, text);
      return text;
    },
  };
}
