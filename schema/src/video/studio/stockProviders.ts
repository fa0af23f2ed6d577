import * as v from 'valibot';

/** Outside services for stock footage. */
export const StockVideoProviderSchema = v.picklist(['pexels', 'pixabay']);
export type StockVideoProvider = v.InferInput<typeof StockVideoProviderSchema>;
