export function bytesOfBase64(base64: string): Uint8Array<ArrayBuffer> {
  const decoded = atob(base64);
  // `Uint8Array.from` takes seconds for a large file.
  const bytes = new Uint8Array(decoded.length);
  for (let place = 0; place < bytes.length; place += 1) bytes[place] = decoded.charCodeAt(place);
  return bytes;
}
