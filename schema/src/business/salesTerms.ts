import * as v from 'valibot';

/** How often a recurring line is charged. @internal */
export const Interval = v.picklist(['weekly', 'biweekly', 'monthly', 'yearly']);
/** Is a tax a share of the price, or a sum? @internal */
export const TaxType = v.picklist(['percentage', 'fixed']);
/** @internal */
export const Named = v.object({ id: v.string(), name: v.string() });
