import { apiBaseWarning, displayApiHost, normalizeApiBase } from './addressRules';

test.each([
  [' Chat.Example.com/path?x=1 ', 'https://chat.example.com'],
  ['https://user:pass@chat.example.com:443/', 'https://chat.example.com'],
  ['http://192.168.1.5:3100/app', 'http://192.168.1.5:3100'],
  ['localhost:3100', 'https://localhost:3100'],
])('normalizes %j to %s', (typed, url) => {
  expect(normalizeApiBase(typed)).toEqual({ ok: true, url });
});

test.each([
  ['  ', 'Enter a server URL'],
  ['http://chat.example.com', 'Public servers need https://'],
  ['http://10.0.0.1.example.com', 'Public servers need https://'],
  ['ftp://chat.example.com', 'Use an http or https URL'],
  ['https://a b', 'That doesn’t look like a URL'],
])('rejects %j: %s', (typed, error) => {
  expect(normalizeApiBase(typed)).toEqual({ ok: false, error });
});

test('formats server addresses, and warns of unencrypted public ones', () => {
  expect(displayApiHost('https://chat.example.com:8443')).toBe('chat.example.com:8443');
  expect(displayApiHost('http://[::1]:3100')).toBe('[::1]:3100');
  expect(displayApiHost('my server')).toBe('my server');
  expect(apiBaseWarning('http://chat.example.com')).toMatch(/^Public servers need https/);
  expect(apiBaseWarning('http://192.168.1.5')).toBeNull();
  expect(apiBaseWarning('my server')).toBeNull();
});

test('shows lookalike hosts as punycode on phones', () => {
  const parser = jest.spyOn(globalThis, 'URL');
  parser.mockReturnValue({ hostname: 'pаypal.example', port: '8443' } as URL);
  expect(displayApiHost('https://pаypal.example:8443')).toBe('xn--pypal-4ve.example:8443');
  parser.mockRestore();
});
