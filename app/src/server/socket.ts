import { clientCorrelationHeaders } from '../monitoring/correlation';
import { currentApiBase } from '../session/serverAddress';
import { serverHeadersForUrl } from '../session/serverHeaders';
import type { RequestHeaders } from './requestContext';
import { openSocket } from './socketHeaders';

/** A connection over which server and app talk as they like, in texts. */
export interface ServerSocket {
  isOpen(): boolean;
  /** Does nothing while the connection is not open. */
  send(text: string): void;
  /** Closes it, also one that still connects. */
  close(code: number, reason: string): void;
  /** At most one listener each. `onClose` comes once, also for a connection that failed. */
  onOpen?: () => void;
  onMessage?: (text: string) => void;
  onClose?: (close: { code: number; reason: string }) => void;
}

export type SocketFactory = (address: string, headers: RequestHeaders) => ServerSocket;

/** Connects to the server, with the headers of a request and those that the user gave the server. */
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
      // The phone ignores a close before the connection stands, and would leave it open.
      if (socket.readyState === WebSocket.CONNECTING)
        socket.onopen = () => socket.close(code, reason);
      socket.close(code, reason);
    },
  };
  socket.onopen = () => server.onOpen?.();
  socket.onmessage = ({ data }) => {
    if (typeof data === 'string') server.onMessage?.(data);
  };
  // What went wrong is told by the close that follows.
  socket.onerror = () => {};
  socket.onclose = ({ code = 0, reason = '' }) => server.onClose?.({ code, reason });
  return server;
};
