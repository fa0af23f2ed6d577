import { base64OfBytes } from '@wemblix/client/text';

import type { RequestHeaders } from './requestContext';

/** Browsers can't set headers for a WebSocket, so they are sent as a subprotocol. */
export function openSocket(address: string, headers: RequestHeaders): WebSocket {
  const bytes = new TextEncoder().encode(JSON.stringify(headers));
  const name = base64OfBytes(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
  return new WebSocket(address, `headers.${name}`);
}
