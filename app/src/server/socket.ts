import { clientCorrelationHeaders } from '../monitoring/correlation';
import { currentApiBase } from '../session/serverAddress';
import { serverHeadersForUrl } from '../session/serverHeaders';
import type { RequestHeaders } from './requestContext';
import { openSocket } from './socketHeaders';

/** A WebSocket for text messages. */
export interface ServerSocket {
  isOpen(): boolean;
  /** Does nothing unless the connection is open. */
  send(text: string): void;
  /** Also closes a socket that is still connecting. */
  close(code: number, reason: string): void;
  /** At most one listener each. `onClose` is called once, also if connecting failed. */
  onOpen?: () => void;
  onMessage?: (text: string) => void;
  onClose?: (close: { code: number; reason: string }) => void;
}

export type SocketFactory = (address: string, headers: RequestHeaders) => ServerSocket;

/** Opens a WebSocket with the given headers and the user's custom headers for the server. */
export const defaultLiveSocket: SocketFactory = (address, headers) => {
  const custom = serverHeadersForUrl(address.replace(/^ws/i, 'http'), currentApiBase());
  const socket = openSocket(address, { ...custom, ...headers, ...clientCorrelationHeaders() });
  const isOpen = () => socket.readyState === WebSocket.OPEN;
  const server: ServerSocket = {
    isOpen,
    send(text) {
      if (isOpen()) socket.send(text);
    },
    close(code, reason) {
      // React Native ignores `close` while connecting, and would leave the socket open.
      if (socket.readyState === WebSocket.CONNECTING)
        socket.onopen = () => socket.close(code, reason);
      socket.close(code, reason);
    },
  };
  socket.onopen = () => server.onOpen?.();
  socket.onmessage = ({ data }) => {
    if (typeof data === 'string') server.onMessage?.(data);
  };
  // Every error is followed by a close event.
  socket.onerror = () => {};
  socket.onclose = ({ code = 0, reason = '' }) => server.onClose?.({ code, reason });
  return server;
};
