import { rpc } from '../server/procedureCall';
import {
  allowFocusPrompt,
  cancelFocusPrompt,
  focusPromptThreadActive,
  scheduleFocusPrompt,
} from './focusPrompt';

jest.mock('../server/procedureCall', () => ({ rpc: jest.fn(async () => {}) }));
beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test.each<[string, () => void, boolean]>([
  ['stays', () => focusPromptThreadActive('new'), true],
  ['leaves another chat', () => cancelFocusPrompt('other'), true],
  ['writes to it', () => cancelFocusPrompt('new'), false],
  ['opens another chat', () => focusPromptThreadActive('other'), false],
  ['closes the chat', () => cancelFocusPrompt(), false],
])('prompts a user who %s: %3$s', (_, act, isAsked) => {
  jest.clearAllMocks();
  allowFocusPrompt('new');
  scheduleFocusPrompt('new', false);
  jest.advanceTimersByTime(9_999);
  expect(rpc).not.toHaveBeenCalled();
  act();
  jest.advanceTimersByTime(1);
  expect(jest.mocked(rpc).mock.calls).toEqual(
    isAsked ? [['onboarding/promptFocus', { botId: 'new' }]] : [],
  );
});

test('does not prompt if the chat was left before the onboarding started', () => {
  jest.clearAllMocks();
  allowFocusPrompt('new');
  cancelFocusPrompt('new');
  scheduleFocusPrompt('new', true);
  expect(rpc).not.toHaveBeenCalled();
});
