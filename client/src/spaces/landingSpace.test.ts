/*
 * Covers which space an organization opens with and which organization a space belongs to, using
 * one fixture that variations copy.
 */
import { organizationLandingSpaceId, organizationOfSpace } from '.';

const home = {
  id: 'home',
  name: 'Home',
  defaultSpaceId: 's1',
  spaceIds: ['s1', 's2'],
  canManage: true,
};

test('opens the last used space of an organization if it still exists', () => {
  expect(organizationLandingSpaceId(home, { home: 's2' })).toBe('s2');
  expect(organizationLandingSpaceId(home, { home: 'gone' })).toBe('s1');
  expect(organizationLandingSpaceId(home, { work: 's2' })).toBe('s1');
});

test('finds no organization without a space', () => {
  // The cast imitates an entry without its list, which must be skipped so that the next one is
  // still found.
  const odd = { ...home, spaceIds: undefined as unknown as string[] };
  expect(organizationOfSpace([odd, home], 's2')).toBe(home);
  expect(organizationOfSpace([home], 's3')).toBeUndefined();
  // An empty id finds nothing, even where a list contains it.
  expect(organizationOfSpace([{ ...home, spaceIds: [''] }], '')).toBeUndefined();
});
