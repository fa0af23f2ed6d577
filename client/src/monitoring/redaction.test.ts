/*
 * Pins down what the redaction replaces and, just as important, what it leaves alone. The table
 * runs single texts through `redactSensitiveText`, with near misses next to the real matches. Two
 * more tests cover the running time and the field rules of `redactBindings`.
 */
import { redactBindings, redactSensitiveText } from './redaction';

/**
 * Passes the Luhn check. With a last digit of 2, as in one of the rows, the sum is 31 instead of
 * 30 and the text is kept.
 */
const CARD = '4111 1111 1111 1111';
/**
 * The first segment of a web token only. It stays if it is alone and is redacted together with two
 * more segments.
 */
const WEB_TOKEN = 'eyJhbGciOiJIUzI1NiJ9';

// The cut-off rows end inside a value, and the redaction still closes the quotes. In the row with
// nested `JSON.stringify` calls, quotes and backslashes are escaped twice. In the last card row,
// 12 digits are one too few for a card number.
test.each([
  // Shared pages
  ['see https://a.example/p/tOk3n?x=1', 'see https://a.example/p/[Redacted]?x=1'],
  ['GET /api/v1/pages/shared/tOk3n.', 'GET /api/v1/pages/shared/[Redacted]'],
  ['https://a.example/docs/p/guide', 'https://a.example/docs/p/guide'],
  // Invalid headers
  [
    'Headers.append: "a\nb" is an invalid header value. Next',
    'Headers.append: "[Redacted]" is an invalid header value. Next',
  ],
  ['Headers.append: \\"abc', 'Headers.append: \\"[Redacted]\\" is an invalid header value.'],
  // Email addresses
  ['to ada.l+x@mail.example.com now', 'to [Redacted] now'],
  ['root@localhost', 'root@localhost'],
  // JSON
  ['{"apiToken" : "a\\"b", "count": 3}', '{"apiToken":"[Redacted]", "count": 3}'],
  [
    '{"number": 4242, "cvc":"123", "size": 12}',
    '{"number":"[Redacted]", "cvc":"[Redacted]", "size": 12}',
  ],
  ['{"password":"cut o', '{"password":"[Redacted]"'],
  [
    JSON.stringify({ sent: JSON.stringify({ passwd: 'a "b" \\', ok: 1 }) }),
    '{"sent":"{\\"passwd\\":\\"[Redacted]\\",\\"ok\\":1}"}',
  ],
  // Key-value pairs
  ['authorization: Bearer abc.def', 'authorization=[Redacted]'],
  ['sent Bearer abc;next', 'sent Bearer [Redacted];next'],
  ['x-api-key: abc', 'x-api-key=[Redacted]'],
  ['passwd=hunter2 credential: abc', 'passwd=[Redacted] credential=[Redacted]'],
  ['Set-Cookie: sid=abc; theme=x\nnext', 'Set-Cookie=[Redacted]\nnext'],
  // API keys and web tokens
  ['key sk-abcd1234efgh, ok', 'key [Redacted], ok'],
  [`${WEB_TOKEN}.eyJzdWIi.c2ln and ${WEB_TOKEN}`, `[Redacted] and ${WEB_TOKEN}`],
  // Card numbers
  [`paid ${CARD} 12/29`, 'paid [Redacted] 12/29'],
  [`order 77 ${CARD}`, 'order 77 [Redacted]'],
  ['4111 1111 1111 1112', '4111 1111 1111 1112'],
  ['x4111111111111111 4111111111111111x', 'x4111111111111111 4111111111111111x'],
  ['411111111111', '411111111111'],
  // User folders
  ['at /home/ada/app/main.js', 'at /[user]/app/main.js'],
  ['C:\\Users\\Ada L\\x.js', '[user]\\x.js'],
])('%j becomes %j', (text, redacted) => {
  expect(redactSensitiveText(text)).toBe(redacted);
});

// A pattern with catastrophic backtracking takes minutes here.
test('redacts in linear time', () => {
  // Each part, repeated 20,000 times, gives a long run in which a pattern can begin at many
  // places. The limit is generous, so that a slow machine doesn't fail the test.
  const started = Date.now();
  for (const part of ['a.', 'token', 'eyJ-', '1 ', '"a', '/p/', 'a:\\', '\\"', 'x@'])
    redactSensitiveText(part.repeat(20_000));
  expect(Date.now() - started).toBeLessThan(10_000);
});

// `maxTokens` is redacted because its name contains `token`. `requested_max_tokens` is a known
// count and keeps its number, but `effectiveMaxTokens` holds text here and so loses it.
test('redacts structured values field by field', () => {
  const own: Record<string, unknown> = { id: 1 };
  // Without a check for objects already met, this reference to itself would cause endless
  // recursion.
  own.self = own;
  const when = new Date();
  expect(
    redactBindings({
      prompt: 'Hello',
      maxTokens: 4096,
      requested_max_tokens: 4096,
      effectiveMaxTokens: 'secret',
      'Card-Number': 1,
      openai_api_key: 'abc',
      note: 'ask ada@mail.example',
      when,
      list: [own],
      error: new TypeError('token=abc', { cause: 'passwd=x' }),
    }),
  ).toEqual({
    prompt: '[Redacted]',
    maxTokens: '[Redacted]',
    requested_max_tokens: 4096,
    effectiveMaxTokens: '[Redacted]',
    'Card-Number': '[Redacted]',
    openai_api_key: '[Redacted]',
    note: 'ask [Redacted]',
    when,
    list: [{ id: 1, self: '[Circular]' }],
    error: {
      name: 'TypeError',
      message: 'token=[Redacted]',
      stack: expect.not.stringContaining('abc'),
      cause: 'passwd=[Redacted]',
    },
  });
});
