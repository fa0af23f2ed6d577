/** Where the sockets of a server are: "https://…" becomes "wss://…". */
export const socketOrigin = (apiBase: string): string =>
  apiBase.replace(/^http/i, 'ws').replace(/\/+$/, '');
