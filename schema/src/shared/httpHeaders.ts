import * as v from 'valibot';
import { text } from './fields';

const TOKEN = "[!#$%&'*+\\-.^_`|~\\dA-Za-z]+";
/** A valid HTTP header name. @internal */
export const HTTP_TOKEN = new RegExp(`^${TOKEN}$`);
/** A header name with optional surrounding spaces. @internal */
export const PADDED_HTTP_TOKEN = new RegExp(`^[ \\t]*${TOKEN}[ \\t]*$`);

/** Line breaks are rejected, since they would allow header injection. @internal */
export const headerValue = (maxLength: number) =>
  v.pipe(
    text(0, maxLength),
    v.check((value) => !/[\r\n\0]/.test(value), 'Header values are one line'),
  );
