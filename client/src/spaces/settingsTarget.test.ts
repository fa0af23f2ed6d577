/*
 * Checks which route values select a space; `toBe` requires the same account object each time, not
 * an equal copy.
 */
import { ACCOUNT_SETTINGS, settingsTarget } from '.';

test('a route without a single space targets the account, by a stable reference', () => {
  for (const spaceId of ['', undefined, ['s1', 's2']])
    expect(settingsTarget(spaceId)).toBe(ACCOUNT_SETTINGS);
  expect(settingsTarget('s1')).toEqual({ scope: 'space', spaceId: 's1' });
});
