import * as v from 'valibot';
import { trimmedText } from '../shared/fields';

/** The page that an ad opens. @internal */
export const AdAddress = v.pipe(trimmedText(0, 2048), v.url());
