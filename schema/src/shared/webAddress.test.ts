/*
 * Checks which addresses are normalized and which give undefined.
 */
import { publicHttpsUrl } from './webAddress';

// The last address is short as typed, but each "é" becomes the six characters "%C3%A9": 2400 in
// total, above the limit of 2048.
test.each([
  ['HTTPS://Shop.Example', 'https://shop.example/'],
  ['https://shop.example/a?b#c', 'https://shop.example/a?b#c'],
  ['http://shop.example', undefined],
  ['https://shop.example@evil.example', undefined],
  ['https://:secret@shop.example', undefined],
  [' https://shop.example', undefined],
  ['https://', undefined],
  [`https://shop.example/${'é'.repeat(400)}`, undefined],
])('the public address of %s', (address, expected) => {
  expect(publicHttpsUrl(address)).toBe(expected);
});
