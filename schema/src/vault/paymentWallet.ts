// Payments by bots: the user's wallet, and requests of bots.
import * as v from 'valibot';
import { IsoDate, rules, text, trimmedText, wholeNumber } from '../shared/fields';
import { headerValue } from '../shared/httpHeaders';
import { httpsAddress, WebAddress } from '../shared/webAddress';

/**
 * `status` selects the variant, so the code, its page and its expiry exist only while connecting,
 * and `connectedAt` only once connected.
 */
export const PaymentWalletStatusSchema = v.variant('status', [
  v.object({ status: v.literal('disconnected') }),
  v.object({
    status: v.literal('connecting'),
    /** Page where the user enters the code. */
    verificationUrl: WebAddress,
    userCode: v.string(),
    expiresAt: IsoDate,
  }),
  v.object({ status: v.literal('connected'), connectedAt: IsoDate }),
]);
export type PaymentWalletStatus = v.InferInput<typeof PaymentWalletStatusSchema>;

/** The minimum length ensures a meaningful explanation. */
const Reason = trimmedText(100, 1000);
/**
 * Shared by the lookup of a purchase and its completion, so both accept the same ids.
 */
const PurchaseId = trimmedText(1, 100);

/** Requests a purchase on a merchant's page. */
export const PurchaseRequestInput = v.strictObject({
  merchantName: trimmedText(1, 200),
  merchantUrl: httpsAddress('Use the HTTPS page the purchase is made on'),
  merchantAccountId: v.optional(
    v.pipe(
      v.string(),
      v.trim(),
      v.regex(/^\w{1,128}$/, 'Use the merchantAccountId the page snapshot shows'),
    ),
  ),
  amount: wholeNumber(1, 100_000_000),
  currency: v.pipe(
    v.string(),
    v.trim(),
    v.regex(/^[a-z]{3}$/i, 'Use a three-letter currency code'),
    v.toLowerCase(),
  ),
  reason: Reason,
});
/**
 * This is the type before parsing, where the currency may still have capitals; parsed values have
 * it in lowercase.
 */
export type PurchaseRequestInput = v.InferInput<typeof PurchaseRequestInput>;

export const PurchaseIdInput = v.strictObject({ id: PurchaseId });
export type PurchaseIdInput = v.InferInput<typeof PurchaseIdInput>;

export const PURCHASE_CARD_FIELDS = ['number', 'expiry', 'cvc', 'postal_code'] as const;
/**
 * Entries must be uppercase, since the method is trimmed and uppercased before it is compared with
 * this list.
 */
export const PAID_REQUEST_METHODS = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'] as const;

/**
 * Entries must be lowercase, because the check below lowercases the given header name before the
 * lookup. `Cookie` is thus caught as `cookie`.
 */
const BLOCKED_HEADERS = [
  'authorization',
  'proxy-authorization',
  'cookie',
  'host',
  'content-length',
  'connection',
  'keep-alive',
  'transfer-encoding',
  'upgrade',
  'te',
  'trailer',
];
/**
 * Names are limited to letters, digits and hyphens, so `X_A` is refused although `X-A` passes. The
 * blocked names are matched whole: `connection` is refused, but a longer name that contains it is
 * not.
 */
const PaidRequestHeaders = v.pipe(
  v.record(
    v.pipe(v.string(), v.regex(/^[a-z\d-]{1,64}$/i, 'Use plain header names')),
    headerValue(2048),
  ),
  v.maxEntries(20, 'At most 20 headers'),
  v.check(
    (headers) => !Object.keys(headers).some((name) => BLOCKED_HEADERS.includes(name.toLowerCase())),
    "Credentials, cookies and connection headers can't be sent",
  ),
);

/** Completes a purchase, or pays for a request to an https address. */
export const PaidRequestInput = v.union([
  v.strictObject({ purchase: PurchaseId }),
  v.pipe(
    v.strictObject({
      url: httpsAddress('Use an HTTPS URL'),
      method: v.optional(
        v.pipe(v.string(), v.trim(), v.toUpperCase(), v.picklist(PAID_REQUEST_METHODS)),
        'GET',
      ),
      headers: v.optional(PaidRequestHeaders),
      body: v.optional(text(0, 65_536)),
      reason: Reason,
    }),
    rules(({ method, body }, refuse) => {
      // The default has been filled in by now, so a body without a method is refused as well.
      // Comparing with undefined makes an empty string count as a body.
      if (method === 'GET' && body !== undefined) refuse('A GET request has no body', 'body');
    }),
  ),
]);
/**
 * As the input type, it leaves `method` optional; after parsing, the address form has one.
 */
export type PaidRequestInput = v.InferInput<typeof PaidRequestInput>;
