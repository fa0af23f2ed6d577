import { openInBrowser } from './browserTab';

/**
 * Normalizes an untrusted URL for the system browser. Returns null unless it is http(s) without
 * credentials: other schemes start other apps or run scripts, and a user name can pose as the host.
 */
export function externalAddress(text: string): string | null {
  try {
    const url = new URL(text);
    const web = url.protocol === 'https:' || url.protocol === 'http:';
    return web && url.hostname && !url.username && !url.password ? url.href : null;
  } catch {
    return null;
  }
}

/** Rejects if the URL isn't allowed or the system can't open it. */
export async function openExternalAddress(text: string): Promise<void> {
  const address = externalAddress(text);
  if (!address) throw new Error('This address can’t be opened');
  await openInBrowser(address);
}
