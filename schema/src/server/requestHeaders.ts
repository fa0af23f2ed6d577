import * as v from 'valibot';
import { ModelHeaderRowsSchema, ModelHeadersSchema } from '../models/modelKeys';

/** The language of the client's interface. */
export const UI_LOCALE_HEADER = 'x-wemblet-ui-locale';
/** Says that the client reads error templates and fills them itself. */
export const TEMPLATE_READER_HEADER = 'x-wemblet-reads-templates';

const INVALID = 'Invalid custom headers';

/** Headers with which the app speaks for itself, or a browser or gateway for the caller. */
const RESERVED_HEADER =
  /^(?:x-wemblet-.*|origin|referer|cookie2|set-cookie|via|forwarded|x-forwarded-(?:for|host|proto))$/i;

/** The headers that a user has sent along to one server, for a gateway before it. */
export const ServerHeadersSchema = v.pipe(
  ModelHeadersSchema,
  v.check((headers) => !Object.keys(headers).some((name) => RESERVED_HEADER.test(name)), INVALID),
);
export type ServerHeaders = v.InferOutput<typeof ServerHeadersSchema>;

export function parseServerHeaders(value: unknown): ServerHeaders | null {
  const result = v.safeParse(ServerHeadersSchema, value);
  return result.success ? result.output : null;
}

export interface HeaderRow {
  readonly name: string;
  readonly value: string;
}

/** The headers of an editor's rows, untouched rows left out. */
export function serverHeadersFromRows(rows: readonly HeaderRow[]): ServerHeaders {
  const filled = rows.filter(({ name, value }) => name.trim() || value);
  const headers =
    v.is(ModelHeaderRowsSchema, filled) &&
    parseServerHeaders(Object.fromEntries(filled.map(({ name, value }) => [name, value])));
  if (!headers) throw new Error(INVALID);
  return headers;
}
