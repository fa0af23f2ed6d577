/*
 * Checks that known secrets are found and redacted in whole texts, in nested values and in streams
 * that arrive in pieces. The stream tests compare the pieces with the redaction of the whole text,
 * which serves as the reference. The last test covers the JSON sanitizer, which that comparison
 * also uses.
 */
import { shippedRandom } from '../avatars/seededChoice';
import { sanitizeJsonValue } from './jsonText';
import {
  containsSecret,
  createStreamingRedactor,
  redactSecrets,
  redactSecretsAfter,
} from './secretValues';

/**
 * Has Windows line breaks, indentation and a short last line. The long line must be found without
 * the spaces around it, while `short` isn't treated as a secret.
 */
const keyFile = '-----BEGIN KEY-----\r\n  MIIEvQIBADANBgkq  \nshort';

// Adjacent matches get a marker each, but overlapping ones share one: `aba`, `bab` and `aba`
// together cover `ababa`. The empty secret must not match anything.
test.each([
  ['adjacent secrets', 'a1212b', ['12'], 'a[redacted][redacted]b'],
  ['overlapping secrets', 'xababay', ['aba', 'bab'], 'x[redacted]y'],
  [
    'a single line of a key file',
    'key MIIEvQIBADANBgkq, short',
    [keyFile],
    'key [redacted], short',
  ],
  ['no secrets', 'text', ['', 'secret'], 'text'],
])('redacts %s', (_, text, secrets, redacted) => {
  expect(redactSecrets(text, secrets)).toBe(redacted);
});

test('redacts the end of a secret that starts in the prefix', () => {
  // Only the text after the prefix is returned. `ret` completes a secret and is redacted, whereas
  // a secret that lies wholly in the prefix changes nothing.
  expect(redactSecretsAfter('say sec', 'ret, secret', ['secret'])).toBe('[redacted], [redacted]');
  expect(redactSecretsAfter('secret', ' text', ['secret'])).toBe(' text');
});

test('finds a secret in nested values', () => {
  const values = [{ a: ['x secret'] }, { secret: 1 }, 'a\nb', 12345, ['a', 'b'], undefined];
  // Field names and the digits of numbers count too. The separate items `a` and `b` don't add up
  // to `a\nb`.
  const found = values.map((value) => containsSecret(value, ['secret', '234', '0', 'a\nb']));
  expect(found).toEqual([true, true, true, true, false, false]);
});

test('redacts a stream like the whole text, wherever it is split', () => {
  const secrets = ['abca', 'cab', 'bb', '😀a'];
  for (let seed = 0; seed < 100; seed += 1) {
    const random = shippedRandom(seed);
    // The emoji consists of two UTF-16 units and `charAt` picks single ones, so the text can
    // contain lone surrogates. That is why the expected text is sanitized as well.
    const text = Array.from({ length: 60 }, () => 'abc😀'.charAt(random() * 5)).join('');
    const redactor = createStreamingRedactor(secrets);
    let released = '';
    let taken = 0;
    while (taken < text.length) {
      const length = Math.floor(random() * 6);
      released += redactor.push(text.slice(taken, taken + length));
      taken += length;
      // Holds after each piece, not just at the end, because released text can't be taken back.
      for (const secret of secrets) expect(released).not.toContain(secret);
    }
    released += redactor.finish();
    const whole = sanitizeJsonValue(redactSecrets(text, secrets));
    // The seed is part of the comparison so that a failure shows which one to repeat.
    expect({ seed, released }).toEqual({ seed, released: whole });
  }
});

test('never returns skipped text', () => {
  const redactor = createStreamingRedactor(['secret']);
  // The secret has six characters, so the last five, `, sec`, are held back as a possible start.
  expect(redactor.push('some text, sec')).toBe('some text');
  redactor.skip();
  // `ret` is missing because it completes the secret that began in the skipped text.
  expect(redactor.push('ret and more')).toBe(' and');
  expect(redactor.finish()).toBe(' more');
  expect(redactor.finish()).toBe('');
});

test('sanitizes a value for JSON and keeps its keys distinct', () => {
  // `JSON.parse` makes `__proto__` an ordinary key, while an object literal would set the
  // prototype. Both `k` keys become equal once their lone surrogates are replaced.
  const value = JSON.parse('{"k\\ud800": ["\\u0000😀"], "k\\udc00": null, "__proto__": 1}');
  const clean = sanitizeJsonValue(value) as object;
  expect(Object.entries(clean)).toEqual([
    ['k\ufffd', ['\ufffd😀']],
    ['k\ufffd#2', null],
    ['__proto__', 1],
  ]);
});
