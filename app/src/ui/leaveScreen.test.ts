/*
 * Checks which navigation calls are made when a screen is left or the inbox is reopened, and in
 * which order. The mocked navigation and router append to one shared list, which each test
 * compares with the calls it expects.
 */
import { renderHook } from '@testing-library/react-native';
import { router, useNavigation } from 'expo-router';

import { returnHome, useLeaveScreen } from './leaveScreen';

const calls: string[] = [];
jest.mock('expo-router', () => ({ router: {}, useNavigation: jest.fn() }));
const mockNavigation = (place: { inFront: boolean; behind: boolean }) => {
  // Emptied in place, because the mocked functions push to this same array.
  calls.length = 0;
  jest.mocked(useNavigation).mockReturnValue({
    isFocused: () => place.inFront,
    canGoBack: () => place.behind,
    goBack: () => calls.push('goBack'),
  });
  // Filled rather than replaced: `leaveScreen` has imported this same `router` object.
  Object.assign(router, {
    dismissTo: (route: string) => calls.push(`dismissTo ${route}`),
    replace: (route: string) => calls.push(`replace ${route}`),
    push: (route: string) => calls.push(`push ${route}`),
  });
};

test.each([
  [{ inFront: true, behind: true }, ['goBack']],
  [{ inFront: true, behind: false }, ['replace /']],
  [{ inFront: false, behind: true }, []],
])('leaves a screen that is %j', async (place, expected) => {
  mockNavigation(place);
  const { result } = await renderHook(useLeaveScreen);
  result.current();
  expect(calls).toEqual(expected);
});

test('returnHome leaves only the inbox below the next screen', () => {
  mockNavigation({ inFront: true, behind: true });
  returnHome('/thread');
  expect(calls).toEqual(['dismissTo /', 'push /thread']);
});
