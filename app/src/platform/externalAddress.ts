import { openInBrowser } from './browserTab';

/**
 * An address that came from outside, as the system browser may get it: http and https, without a
 * user name that poses as the host. Else null: other schemes start other apps or run scripts.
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

/** Fails when the address may not be opened, just as when the system can't open it. */
export async function openExternalAddress(text: string): Promise<void> {
  const address = externalAddress(text);
  if (!address) throw new Error('This address can’t be opened');
  await openInBrowser(address);
}
