export function bytesOfBase64(base64: string): Uint8Array<ArrayBuffer> {
  const decoded = atob(base64);
  // `Uint8Array.from` takes seconds for a large file.
  const bytes = new Uint8Array(decoded.length);
  for (let place = 0; place < bytes.length; place += 1) bytes[place] = decoded.charCodeAt(place);
  return bytes;
}

/** Limits the number of arguments of one call. A multiple of 3, so that no padding is inserted. */
const GROUP = 8190;

export function base64OfBytes(bytes: Uint8Array): string {
  const parts: string[] = [];
  for (let place = 0; place < bytes.length; place += GROUP)
    parts.push(btoa(String.fromCharCode(...bytes.subarray(place, place + GROUP))));
  return parts.join('');
}
