import * as v from 'valibot';
import { trimmedText } from '../shared/fields';

/** Landing page of an ad. @internal */
export const AdAddress = v.pipe(trimmedText(0, 2048), v.url());
