/*
 * Checks which purchases and paid requests the wallet schemas accept. The tables start from a
 * valid input, override one field and expect exactly one refusal, so a base value that stopped
 * being valid would break every row. Separate tests cover normalization, the default method and
 * the choice between the two forms of a paid request.
 */
import * as v from 'valibot';
import { issueTexts } from '../shared/fields';
import { PaidRequestInput, PurchaseRequestInput } from './paymentWallet';

/**
 * Five repetitions of 23 characters, less the trailing space, give 114, just above the minimum of
 * 100.
 */
const reason = 'The user asked for it. '.repeat(5).trim();
const refusals = (schema: v.GenericSchema, input: unknown) =>
  issueTexts(v.safeParse(schema, input).issues ?? []);

const purchase = {
  merchantName: 'Shop',
  merchantUrl: 'https://shop.example/cart',
  amount: 100,
  currency: 'USD',
  reason,
};

test('currencies are converted to lowercase', () => {
  expect(v.parse(PurchaseRequestInput, purchase).currency).toBe('usd');
});

const MERCHANT_PAGE = 'merchantUrl: Use the HTTPS page the purchase is made on';
// In the second address the host is the part after the @, so the shop name is merely a user name.
// The padded reason has 101 characters, but 99 after trimming, which shows that length is measured
// on the trimmed text.
test.each([
  [{ merchantUrl: 'http://shop.example' }, MERCHANT_PAGE],
  [{ merchantUrl: 'https://shop.example@evil.example' }, MERCHANT_PAGE],
  [{ merchantUrl: 'shop' }, 'merchantUrl: Invalid value'],
  [
    { merchantAccountId: 'a-b' },
    'merchantAccountId: Use the merchantAccountId the page snapshot shows',
  ],
  [{ currency: 'us' }, 'currency: Use a three-letter currency code'],
  [{ amount: 1.5 }, 'amount: Expected a whole number'],
  [{ reason: ` ${'x'.repeat(99)} ` }, 'reason: Expected a length of 100 to 1000'],
  [{ extra: 1 }, 'extra: Unknown key'],
])('a purchase is refused with %j', (change, refusal) => {
  expect(refusals(PurchaseRequestInput, { ...purchase, ...change })).toEqual([refusal]);
});

const call = { url: 'https://api.example/v1', reason };

test('HTTP method of a paid request', () => {
  expect(v.parse(PaidRequestInput, call)).toMatchObject({ method: 'GET' });
  expect(v.parse(PaidRequestInput, { ...call, method: ' post ', body: '{}' })).toMatchObject({
    method: 'POST',
  });
  expect(v.is(PaidRequestInput, { ...call, method: 'HEAD' })).toBe(false);
});

/**
 * The index keeps the names distinct; repeated names would collapse into one entry.
 */
const headers = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`x-${index}`, '']));
// An empty body still counts as a body, and the method defaults to GET here.
test.each([
  [{ body: '' }, 'body: A GET request has no body'],
  [{ url: 'http://api.example' }, 'url: Use an HTTPS URL'],
  [{ headers: headers(21) }, 'headers: At most 20 headers'],
  [
    { headers: { Cookie: 'a' } },
    "headers: Credentials, cookies and connection headers can't be sent",
  ],
  [{ headers: { 'X-A': 'a\r\nHost: b' } }, 'headers.X-A: Header values are one line'],
  [{ headers: { X_A: 'a' } }, 'headers.X_A: Use plain header names'],
])('a paid call is refused with %j', (change, refusal) => {
  expect(refusals(PaidRequestInput, { ...call, ...change })).toEqual([refusal]);
});

test('a request either completes a purchase or calls an address', () => {
  expect(v.is(PaidRequestInput, { purchase: 'p' })).toBe(true);
  // Both forms are strict, so each one refuses the keys of the other.
  expect(v.is(PaidRequestInput, { ...call, purchase: 'p' })).toBe(false);
});
