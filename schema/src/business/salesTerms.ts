import * as v from 'valibot';

/** Billing interval of recurring items. @internal */
export const Interval = v.picklist(['weekly', 'biweekly', 'monthly', 'yearly']);
/** Whether a tax is a percentage of the price or a fixed amount. @internal */
export const TaxType = v.picklist(['percentage', 'fixed']);
/** @internal */
export const Named = v.object({ id: v.string(), name: v.string() });
