import { base64OfBytes } from '@wemblix/client/text';

import type { RequestHeaders } from './requestContext';

/** Browsers send no headers with a socket: they go along as the name of a sub-protocol. */
export function openSocket(address: string, headers: RequestHeaders): WebSocket {
  const bytes = new TextEncoder().encode(JSON.stringify(headers));
  const name = base64OfBytes(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
  return new WebSocket(address, `headers.${name}`);
}
