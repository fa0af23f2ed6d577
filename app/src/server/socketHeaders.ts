import type { RequestHeaders } from './requestContext';

type PhoneSocket = new (
  address: string,
  protocols: string[] | undefined,
  options: { headers: RequestHeaders },
) => WebSocket;

/** React Native's WebSocket accepts headers as a third argument, which is missing in its types. */
export const openSocket = (address: string, headers: RequestHeaders): WebSocket =>
  new (WebSocket as unknown as PhoneSocket)(address, undefined, { headers });
