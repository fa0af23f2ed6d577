/*
 * Tests how a search result is opened when its space must be selected first, and what may happen
 * during that wait. Each test starts in the space 'home' with a new opening that has been entered.
 */
import { showAlert } from '../platform/alerts';
import { selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { createSearchOpening } from './searchOpening';

jest.mock('../platform/alerts', () => ({ showAlert: jest.fn() }));

const destination = { pathname: '/thread', params: { botId: 'sol' } } as const;
const show = jest.fn();
let opening: ReturnType<typeof createSearchOpening>;

beforeEach(async () => {
  // All tests share `show`, so calls left over from an earlier test would spoil the counts.
  jest.clearAllMocks();
  await selectSpace('home');
  opening = createSearchOpening(show);
  opening.enter();
});

test('opens one result, in its own space', async () => {
  const press = opening.open({ spaceId: 'cafe', destination });
  // Pressed while the first result is still pending, so it must be ignored: one call, and 'cafe'
  // rather than 'studio'.
  void opening.open({ spaceId: 'studio', destination });
  await press;
  expect(show.mock.calls).toEqual([[destination]]);
  expect(selectedSpaceId()).toBe('cafe');
});

test('restores the previous space if the user leaves meanwhile', async () => {
  const press = opening.open({ spaceId: 'cafe', destination });
  opening.leave();
  await press;
  expect(show).not.toHaveBeenCalled();
  expect(selectedSpaceId()).toBe('home');

  // Leaving is not final: after entering again, the same opening shows a result, here one without
  // a space.
  opening.enter();
  await opening.open({ destination });
  expect(show).toHaveBeenCalledTimes(1);
});

test('does nothing if another space is selected meanwhile', async () => {
  const press = opening.open({ spaceId: 'cafe', destination });
  // The later choice must win, so the pending press may neither show its result nor return to
  // 'cafe' or 'home'.
  await selectSpace('studio');
  await press;
  expect(show).not.toHaveBeenCalled();
  expect(selectedSpaceId()).toBe('studio');
});

test('shows an alert if the space can not be selected, and stays in the search', async () => {
  await opening.open({ spaceId: 'no such space', destination });
  expect(showAlert).toHaveBeenCalledWith('Could not switch spaces', 'Try again.');
  expect(opening.isIdle()).toBe(true);
});
