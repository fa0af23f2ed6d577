// Work that costs money: the server quotes a price, the user approves that very sum.
import * as v from 'valibot';
import { numberFrom, text, wholeNumber } from './fields';

/** A sum in US dollars. @internal */
export const usdAmount = numberFrom(0);

/** Drawn once for an approval, so that an order sent twice is paid once. @internal */
export const clientNonce = v.pipe(v.string(), v.uuid());

/** What an order carries of the user's approval. @internal */
export const spendingApproval = { approvedUsd: usdAmount, clientNonce };

/** How far a paid run through a video's scenes has come. @internal */
export const paidRunProgress = {
  status: v.picklist(['running', 'completed', 'failed']),
  total: wholeNumber(Number.MIN_SAFE_INTEGER),
  done: wholeNumber(Number.MIN_SAFE_INTEGER),
  scenes: v.optional(
    v.array(
      v.object({
        id: text(1, 240),
        status: v.picklist(['queued', 'running', 'saved', 'failed', 'skipped']),
      }),
    ),
  ),
  error: v.optional(v.string()),
};
