import { organizationLandingSpaceId, organizationOfSpace } from '.';

const home = {
  id: 'home',
  name: 'Home',
  defaultSpaceId: 's1',
  spaceIds: ['s1', 's2'],
  canManage: true,
};

test('an organization is entered by its last space, while that is still there', () => {
  expect(organizationLandingSpaceId(home, { home: 's2' })).toBe('s2');
  expect(organizationLandingSpaceId(home, { home: 'gone' })).toBe('s1');
  expect(organizationLandingSpaceId(home, { work: 's2' })).toBe('s1');
});

test('no space belongs to no organization', () => {
  const odd = { ...home, spaceIds: undefined as unknown as string[] };
  expect(organizationOfSpace([odd, home], 's2')).toBe(home);
  expect(organizationOfSpace([home], 's3')).toBeUndefined();
  expect(organizationOfSpace([{ ...home, spaceIds: [''] }], '')).toBeUndefined();
});
