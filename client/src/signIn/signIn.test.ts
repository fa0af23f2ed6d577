/*
 * Checks the sign-in rules through the index of the folder: email corrections, code reading,
 * passkey hosts and the passkey offer. The tables pair an input with its expected result and a
 * reason that becomes part of the test name. The functions keep no state, so the cases can run in
 * any order.
 */
import {
  hostMatchesPasskeyRpId,
  passkeyOfferDismissedKey,
  shouldOfferPasskey,
  signInCodeIn,
  suggestEmailCorrection,
} from '.';

// The rows reach a correction in different ways. "gmailcom" equals "gmail.com" once dots are
// removed, "gmial" is one swap away from "gmail", and "workshop.con" matches no known domain but
// still has its ending replaced.
test.each([
  ['Ann.Lee@gmial.com', 'Ann.Lee@gmail.com', 'two letters swapped'],
  ['ann@gmailcom', 'ann@gmail.com', 'no dot'],
  ['ann@hot.mail.com', 'ann@hotmail.com', 'a dot too many'],
  ['ann@qqcom', 'ann@qq.com', 'no dot, in a short name'],
  ['ann@yahoo.co', 'ann@yahoo.com', 'a letter short at the end'],
  [' ann@outlook.cmo ', 'ann@outlook.com', 'a slip at the end'],
  ['"a@b"@iclod.com', '"a@b"@icloud.com', 'the last at sign counts'],
  ['ann@workshop.con', 'ann@workshop.com', 'an unknown name with a slip at the end'],
])('corrects %s to %s: %s', (typed, meant) => {
  expect(suggestEmailCorrection(typed)).toBe(meant);
});

// The last domain has 250 + 4 = 254 characters, one over the limit of 253. Without that limit, its
// ending "con" would be corrected.
test.each([
  ['ann@GMail.com', 'known'],
  ['ann@mee.com', 'near a short name only'],
  ['ann@tmail.com', 'another first letter'],
  ['ann@workshop.org', 'unknown'],
  ['gmial.com', 'no at sign'],
  ['@gmial.com', 'no local part'],
  [`ann@${'a'.repeat(250)}.con`, 'too long for a domain'],
])('suggests nothing for %s: %s', (typed) => {
  expect(suggestEmailCorrection(typed)).toBeUndefined();
});

// Seven digits are cut to the first six.
test.each(['your code: 190 190.', '١٩٠١٩٠', '۱۹۰۱۹۰', '１９０１９０', '1901901'])(
  'reads the code in %s',
  (text) => expect(signInCodeIn(text)).toBe('190190'),
);

// "notwemblix.example" ends with the id, but not after a dot, so it is a different domain.
test.each([
  ['Wemblix.example', 'wemblix.EXAMPLE', true],
  ['eu.app.wemblix.example', 'wemblix.example', true],
  ['notwemblix.example', 'wemblix.example', false],
  ['example', 'wemblix.example', false],
  ['wemblix.example', null, false],
])('host %s can use passkeys of %s: %s', (host, rpId, matches) => {
  expect(hostMatchesPasskeyRpId(host, rpId)).toBe(matches);
});

test('offers a passkey once, within an hour after sign-up', () => {
  const facts = {
    dismissed: false,
    passkeyCount: 0,
    userCreatedAt: '2026-05-01T10:00:00Z',
    sessionCreatedAt: '2026-05-01T10:59:59Z',
  };
  expect(shouldOfferPasskey(facts)).toBe(true);
  // Exactly one hour is already too late, a session older than its account gives a negative age,
  // and "soon" parses to NaN, which fails both comparisons.
  for (const change of [
    { dismissed: true },
    { passkeyCount: 1 },
    { sessionCreatedAt: '2026-05-01T11:00:00Z' },
    { sessionCreatedAt: '2026-05-01T09:59:59Z' },
    { sessionCreatedAt: 'soon' },
  ])
    expect(shouldOfferPasskey({ ...facts, ...change })).toBe(false);
});

test('replaces characters of the user id that the secure store rejects', () => {
  expect(passkeyOfferDismissedKey('user-1')).toBe('wemblet.passkey-offer-dismissed.user-1');
  // The key ends in "a_7cb_40c": each rejected character becomes an underscore and its hexadecimal
  // code.
  expect(passkeyOfferDismissedKey('a|b@c')).toMatch(/^[\w.-]+$/);
});
