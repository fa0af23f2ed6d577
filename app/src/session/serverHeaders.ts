import { parseServerHeaders, type ServerHeaders } from '@wemblix/schema/server';

import { deleteOrEmpty } from '../platform/deleteOrEmpty';
import { networkFetch } from '../platform/networkFetch';
import { readStored } from '../platform/secureStore';
import { tryToStore } from './tryToStore';

const HEADERS_RECORD = 'wemblet.server_headers';

/** A server, with the headers that a gateway before it asks for. */
export interface ServerAccess {
  apiBase: string;
  headers: ServerHeaders;
}

let loaded: ServerAccess | null = null;

/**
 * Takes over what was stored for this very server. Fails when it can't be read: without its headers
 * a gateway would refuse the session as if it had ended.
 */
export async function loadServerHeaders(apiBase: string): Promise<void> {
  loaded = null;
  const access = parseAccess(await readRecord());
  if (access?.apiBase === apiBase) loaded = access;
}

/** False, with the headers in use unchanged, when they break a rule or the device refuses them. */
export async function saveServerHeaders(apiBase: string, headers: ServerHeaders): Promise<boolean> {
  const access = parseAccess({ apiBase, headers });
  if (!access) return false;
  const isEmpty = Object.keys(access.headers).length === 0;
  if (!(isEmpty ? await deleteOrEmpty(HEADERS_RECORD) : await writeRecord(access))) return false;
  loaded = isEmpty ? null : access;
  return true;
}

/** The custom headers of a server; none for any other than the one in use. */
export const serverHeaders = (apiBase: string): ServerHeaders =>
  loaded?.apiBase === apiBase ? loaded.headers : {};

/** The custom headers that a request to this URL carries: none beyond the server's own origin. */
export function serverHeadersForUrl(url: string, apiBase: string): ServerHeaders {
  const origin = originOf(url);
  return origin !== null && origin === originOf(apiBase) ? serverHeaders(apiBase) : {};
}

function originOf(url: string): string | null {
  try {
    return new URL(url).origin;
  } catch {
    return null;
  }
}

/** Sends a request, with the server's custom headers where it goes to that server. */
export function fetchServer(
  input: string | URL,
  init: RequestInit,
  apiBase: string,
  send: typeof networkFetch = networkFetch,
): Promise<Response> {
  const custom = Object.entries(serverHeadersForUrl(String(input), apiBase));
  if (custom.length === 0) return send(input, init);
  const headers = new Headers(init.headers);
  for (const [name, value] of custom) headers.set(name, value);
  // A redirect would carry the headers to another origin.
  return send(input, { ...init, headers, redirect: 'error' });
}

// The record also announces a move: from the one write that adds `next` until the one that drops
// it, the device is on its way to that server, and a start in between finishes the way.

/** False when the device refused; it then still belongs to the old server. */
export const announceServer = (from: ServerAccess, next: ServerAccess): Promise<boolean> =>
  writeRecord({ ...from, next });

/** The server that an interrupted move was leading to. Fails when the record can't be read. */
export const announcedServer = async (): Promise<ServerAccess | null> =>
  parseAccess(Object(await readRecord()).next);

async function readRecord(): Promise<unknown> {
  const text = await readStored(HEADERS_RECORD);
  try {
    return JSON.parse(text || 'null');
  } catch {
    return null;
  }
}

const writeRecord = (record: ServerAccess & { next?: ServerAccess }): Promise<boolean> =>
  tryToStore(HEADERS_RECORD, JSON.stringify(record));

function parseAccess(value: unknown): ServerAccess | null {
  // Most devices have no record: their start goes without loading the schema.
  if (!value) return null;
  const { apiBase, headers } = Object(value);
  const parsed = parseServerHeaders(headers);
  return typeof apiBase === 'string' && parsed ? { apiBase, headers: parsed } : null;
}
