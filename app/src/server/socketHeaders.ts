import type { RequestHeaders } from './requestContext';

type PhoneSocket = new (
  address: string,
  protocols: string[] | undefined,
  options: { headers: RequestHeaders },
) => WebSocket;

/** The phone's sockets take headers as a third argument, which no type knows. */
export const openSocket = (address: string, headers: RequestHeaders): WebSocket =>
  new (WebSocket as unknown as PhoneSocket)(address, undefined, { headers });
