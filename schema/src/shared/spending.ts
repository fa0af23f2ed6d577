// Work that costs money: the server quotes a price, the user approves that very sum.
import { numberFrom, Uuid } from './fields';

/** A sum in US dollars. @internal */
export const usdAmount = numberFrom(0);

/** Drawn once for an approval, so that an order sent twice is paid once. @internal */
export const clientNonce = Uuid;

/** What an order carries of the user's approval. @internal */
export const spendingApproval = { approvedUsd: usdAmount, clientNonce };
