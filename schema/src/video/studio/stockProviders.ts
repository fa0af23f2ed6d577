/*
 * Lists the stock video providers that the schema accepts.
 */
import * as v from 'valibot';

export const StockVideoProviderSchema = v.picklist(['pexels', 'pixabay']);
export type StockVideoProvider = v.InferInput<typeof StockVideoProviderSchema>;
