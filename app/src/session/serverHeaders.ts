import { parseServerHeaders, type ServerHeaders } from '@wemblix/schema/server';

import { deleteOrEmpty } from '../platform/deleteOrEmpty';
import { networkFetch } from '../platform/networkFetch';
import { readStored } from '../platform/secureStore';
import { tryToStore } from './tryToStore';

const HEADERS_RECORD = 'wemblet.server_headers';

/** A server and the custom headers that a gateway in front of it requires. */
export interface ServerAccess {
  apiBase: string;
  headers: ServerHeaders;
}

let loaded: ServerAccess | null = null;

/**
 * Loads the headers stored for this server. Rejects if they can't be read: without them, a gateway
 * would return the same error as for an expired session.
 */
export async function loadServerHeaders(apiBase: string): Promise<void> {
  loaded = null;
  const access = parseAccess(await readRecord());
  if (access?.apiBase === apiBase) loaded = access;
}

/** Resolves to false, and keeps the current headers, if they are invalid or can't be stored. */
export async function saveServerHeaders(apiBase: string, headers: ServerHeaders): Promise<boolean> {
  const access = parseAccess({ apiBase, headers });
  if (!access) return false;
  const isEmpty = Object.keys(access.headers).length === 0;
  if (!(isEmpty ? await deleteOrEmpty(HEADERS_RECORD) : await writeRecord(access))) return false;
  loaded = isEmpty ? null : access;
  return true;
}

/** Returns the custom headers of the current server, and none for any other. */
export const serverHeaders = (apiBase: string): ServerHeaders =>
  loaded?.apiBase === apiBase ? loaded.headers : {};

/** Returns the custom headers for a request: none if the URL has another origin than the server. */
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

/** Sends a request, with custom headers if its URL belongs to the server. */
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
  // Following a redirect would send the headers to another origin.
  return send(input, { ...init, headers, redirect: 'error' });
}

// The record also announces a change of the server: while it contains `next`, the change is in
// progress, and the next start completes it.

/** Resolves to false if the write fails, which leaves the old server in place. */
export const announceServer = (from: ServerAccess, next: ServerAccess): Promise<boolean> =>
  writeRecord({ ...from, next });

/** Resolves to the target of an interrupted change. Rejects if the record can't be read. */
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
  // Most devices have no record: this avoids loading the schema at startup.
  if (!value) return null;
  const { apiBase, headers } = Object(value);
  const parsed = parseServerHeaders(headers);
  return typeof apiBase === 'string' && parsed ? { apiBase, headers: parsed } : null;
}
