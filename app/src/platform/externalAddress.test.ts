/*
 * Checks which addresses reach `Linking.openURL` and in what form; the mock keeps the system from
 * opening them.
 */
import { Linking } from 'react-native';

import { openExternalAddress } from './externalAddress';

const openURL = jest.spyOn(Linking, 'openURL').mockResolvedValue(true);
beforeEach(() => openURL.mockClear());

test.each([
  ['http://mcp-box:8080/authorize?state=1', 'http://mcp-box:8080/authorize?state=1'],
  [' https://Example.com/a b', 'https://example.com/a%20b'],
  // Normalized as browsers do, so that no other program reads another host from it.
  ['https://good.example\\@evil.example', 'https://good.example/@evil.example'],
])('opens %s', async (address, opened) => {
  await openExternalAddress(address);
  // Compares the whole list of calls, so a second call would fail too.
  expect(openURL.mock.calls).toEqual([[opened]]);
});

// In the address with '@', 'bank.example' is only a user name and the host is 'evil.example'.
// 'example.com' has no scheme, so `new URL` throws.
test.each([
  'javascript:alert(1)',
  'file:///data/data/com.wemblix.app/files',
  'intent://x#Intent;scheme=https;end',
  'wemblet://account?cookie=1',
  'https://bank.example@evil.example/',
  'example.com',
  '',
])('refuses "%s"', async (address) => {
  await expect(openExternalAddress(address)).rejects.toThrow();
  expect(openURL).not.toHaveBeenCalled();
});
