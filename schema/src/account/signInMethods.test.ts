/*
 * Tests how sign-in settings are read, from the current and the older response format, along with
 * the checks of icon addresses and legal links. The last group counts the calls of an action and
 * of its confirmation to show when a retry happens.
 */
import * as v from 'valibot';
import {
  authCapabilitiesSchema,
  legacyAuthCapabilitiesSchema,
  legalLinks,
  parseSsoIconUrl,
  runWithIdentityConfirmation,
} from './signInMethods';

/**
 * The fields that both formats require; the other shared ones may be missing.
 */
const shared = { passwordReset: true, resetUrl: null };

test('invalid single sign-on settings disable only single sign-on', () => {
  const sso = { name: 'Corp', availability: 'available' };
  const read = (odd: object) =>
    v.parse(authCapabilitiesSchema, { sso: { ...sso, ...odd }, passwordAuth: true, ...shared });
  // The strict comparison also fails on a key whose value is undefined, so it proves that the
  // refused icon leaves no `iconUrl` key behind.
  expect(read({ iconUrl: 'http://a.example/i.png' }).sso).toStrictEqual(sso);
  expect(read({ iconUrl: 'https://a.example/i.png' }).sso).toHaveProperty('iconUrl');
  // An unknown availability falls back to 'unavailable' instead of failing the whole response.
  expect(read({ availability: 'invited' }).sso).toEqual({ ...sso, availability: 'unavailable' });
});

test('a response of an older server is converted', () => {
  const reply = v.parse(legacyAuthCapabilitiesSchema, shared);
  expect(reply).toEqual({ ...shared, passwordAuth: true, sso: null });
  expect(v.is(authCapabilitiesSchema, reply)).toBe(true);
  // The older format refuses unknown keys, so a response with `passwordAuth` is never mistaken for
  // one.
  expect(v.is(legacyAuthCapabilitiesSchema, { ...shared, passwordAuth: false })).toBe(false);
});

test('icons are https addresses or small data URIs', () => {
  const data = (body: string) => `data:image/png;base64,${body}`;
  expect(parseSsoIconUrl('  ')).toBeUndefined();
  expect(parseSsoIconUrl(` ${data('AAA=')} `)).toBe(data('AAA='));
  // An address comes back in normalized form, with a lowercase scheme and host and a final slash.
  expect(parseSsoIconUrl('HTTPS://A.example')).toBe('https://a.example/');
  // In order: missing padding, no content, too long, wrong type, and a user name in the address.
  // The long one has valid base64, but its prefix of 22 characters brings it to 8198, above the
  // limit of 8192.
  for (const refused of [
    data('AAA'),
    data(''),
    data('A'.repeat(8176)),
    'data:text/html;base64,AAAA',
    'https://a@b.example',
  ])
    expect(() => parseSsoIconUrl(refused)).toThrow('OIDC_ICON_URL must be an https URL');
});

test('legal links are https', () => {
  const links = { termsUrl: 'http://a.example', privacyUrl: ' https://a.example/p ' };
  expect(legalLinks(links)).toEqual([{ kind: 'privacy', url: 'https://a.example/p' }]);
  expect(legalLinks()).toEqual([]);
});

describe('an action that requires a proof of identity', () => {
  const asked = { code: 'IDENTITY_CONFIRMATION_REQUIRED' };
  const run = async (failures: unknown[], confirmed: boolean) => {
    const confirm = jest.fn(async () => confirmed);
    const action = jest.fn(async () => {
      // Each call takes one failure off the list; once it is empty, the action succeeds.
      if (failures.length) throw failures.shift();
      return 'done';
    });
    const outcome = await runWithIdentityConfirmation(action, confirm).catch((error) => error);
    return { outcome, runs: action.mock.calls.length, asked: confirm.mock.calls.length };
  };

  test('is retried once after the confirmation', async () => {
    const again = { ...asked };
    expect(await run([asked], true)).toEqual({ outcome: 'done', runs: 2, asked: 1 });
    // A second request for confirmation is passed on to the caller without asking again.
    expect(await run([asked, again], true)).toEqual({ outcome: again, runs: 2, asked: 1 });
    expect(await run([asked], false)).toEqual({ outcome: asked, runs: 1, asked: 1 });
    // A bare string is no error object with a `code`, so nothing is asked.
    expect(await run([asked.code], true)).toEqual({ outcome: asked.code, runs: 1, asked: 0 });
  });
});
