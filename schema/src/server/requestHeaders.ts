import * as v from 'valibot';
import { ModelHeaderRowsSchema, ModelHeadersSchema } from '../models/modelKeys';

/** Language of the client's user interface. */
export const UI_LOCALE_HEADER = 'x-wemblet-ui-locale';
/** Indicates that the client can fill in and translate templates of error messages. */
export const TEMPLATE_READER_HEADER = 'x-wemblet-reads-templates';

const INVALID = 'Invalid custom headers';

/** Headers that are set by the app, by browsers or by gateways. */
const RESERVED_HEADER =
  /^(?:x-wemblet-.*|origin|referer|cookie2|set-cookie|via|forwarded|x-forwarded-(?:for|host|proto))$/i;

/** Custom headers that are sent to one server, for a gateway in front of it. */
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

/** Converts the rows of the header editor. Empty rows are ignored. */
export function serverHeadersFromRows(rows: readonly HeaderRow[]): ServerHeaders {
  const filled = rows.filter(({ name, value }) => name.trim() || value);
  const headers =
    v.is(ModelHeaderRowsSchema, filled) &&
    parseServerHeaders(Object.fromEntries(filled.map(({ name, value }) => [name, value])));
  if (!headers) throw new Error(INVALID);
  return headers;
}
