/** A random UUID (version 4) that makes a retried request idempotent. */
export function newClientId(source: Partial<Crypto> | undefined = globalThis.crypto): string {
  try {
    const id = source?.randomUUID?.();
    if (id) return id;
  } catch {
    // `randomUUID` fails on web pages without HTTPS.
  }
  const bytes =
    source?.getRandomValues?.(new Uint8Array(16)) ??
    Uint8Array.from({ length: 16 }, () => Math.floor(Math.random() * 256));
  bytes[6] = (bytes[6]! & 0x0f) | 0x40;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
