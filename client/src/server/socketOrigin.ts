/** Returns the WebSocket origin of a server: "https://…" becomes "wss://…". */
export const socketOrigin = (apiBase: string): string =>
  apiBase.replace(/^http/i, 'ws').replace(/\/+$/, '');
