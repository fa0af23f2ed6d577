// Paid operations: the server returns a price, and the user approves exactly this amount.
import { numberFrom, Uuid } from './fields';

/** In US dollars. @internal */
export const usdAmount = numberFrom(0);

/** Idempotency key of an approval: repeating a request causes no second payment. @internal */
export const clientNonce = Uuid;

/** The user's approval within a paid request. @internal */
export const spendingApproval = { approvedUsd: usdAmount, clientNonce };
