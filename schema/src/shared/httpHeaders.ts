import * as v from 'valibot';
import { text } from './fields';

const TOKEN = "[!#$%&'*+\\-.^_`|~\\dA-Za-z]+";
/** A header name as HTTP defines it. @internal */
export const HTTP_TOKEN = new RegExp(`^${TOKEN}$`);
/** The same as typed, with blanks around it. @internal */
export const PADDED_HTTP_TOKEN = new RegExp(`^[ \\t]*${TOKEN}[ \\t]*$`);

/** The value of a header. A line break in it would start another header. @internal */
export const headerValue = (maxLength: number) =>
  v.pipe(
    text(0, maxLength),
    v.check((value) => !/[\r\n\0]/.test(value), 'Header values are one line'),
  );
