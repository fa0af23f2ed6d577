import { showAlert } from '../platform/alerts';
import { selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { createSearchOpening } from './searchOpening';

jest.mock('../platform/alerts', () => ({ showAlert: jest.fn() }));

const destination = { pathname: '/thread', params: { botId: 'sol' } } as const;
const show = jest.fn();
let opening: ReturnType<typeof createSearchOpening>;

beforeEach(async () => {
  jest.clearAllMocks();
  await selectSpace('home');
  opening = createSearchOpening(show);
  opening.enter();
});

test('what was found opens once, in its own space', async () => {
  const press = opening.open({ spaceId: 'cafe', destination });
  void opening.open({ spaceId: 'studio', destination });
  await press;
  expect(show.mock.calls).toEqual([[destination]]);
  expect(selectedSpaceId()).toBe('cafe');
});

test('whoever leaves meanwhile stays in the space where they were', async () => {
  const press = opening.open({ spaceId: 'cafe', destination });
  opening.leave();
  await press;
  expect(show).not.toHaveBeenCalled();
  expect(selectedSpaceId()).toBe('home');

  opening.enter();
  await opening.open({ destination });
  expect(show).toHaveBeenCalledTimes(1);
});

test('a space that is chosen meanwhile wins', async () => {
  const press = opening.open({ spaceId: 'cafe', destination });
  await selectSpace('studio');
  await press;
  expect(show).not.toHaveBeenCalled();
  expect(selectedSpaceId()).toBe('studio');
});

test('a space that cannot be entered is told, and the search goes on', async () => {
  await opening.open({ spaceId: 'no such space', destination });
  expect(showAlert).toHaveBeenCalledWith('Could not switch spaces', 'Try again.');
  expect(opening.isIdle()).toBe(true);
});
