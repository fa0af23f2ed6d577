/*
 * Checks when an error that a page renders is repeated in an alert. `Page` shows the error of
 * `useBusyAction` in a `FormError`, and `isInView` and `showAlert` are mocked, so that a case
 * decides what counts as visible and can compare the alerts. Each row of the table starts an
 * action, takes an optional step half a second later and another one five seconds after that, all
 * on fake timers.
 */
import { act, render } from '@testing-library/react-native';
import { NavigationContext } from 'expo-router/react-navigation';
import { Alert } from 'react-native';

import { confirmInAlert, showAlert } from '../platform/alerts';
import { isInView } from '../platform/inView';
import { useBusyAction } from './busyAction';
import { FormError } from './settingsRows';

// `confirmInAlert` stays real, so that `ask` reaches the spied `Alert.alert` and leaves buttons
// for `answer` to press.
jest.mock('../platform/alerts', () => ({
  ...jest.requireActual('../platform/alerts'),
  showAlert: jest.fn(),
}));
jest.mock('../platform/inView', () => ({ isInView: jest.fn() }));

/**
 * Replaced on each render of `Page`, so that steps outside of the component use the latest action.
 */
let action: ReturnType<typeof useBusyAction>;
let isFocused: boolean;

function Page({ loadError }: { loadError?: string }) {
  action = useBusyAction();
  const error = action.error ?? loadError;
  return error && <FormError>{error}</FormError>;
}

const fail = () => action.run(() => Promise.reject(new Error('No')));
const ask = () => void confirmInAlert({ title: 'Save changes?', confirm: 'Save' });
/**
 * Presses the first button in the list that the latest `Alert.alert` call got as its third
 * argument. Throws if no question was asked before.
 */
const answer = () => jest.mocked(Alert.alert).mock.lastCall![2]![0]!.onPress!();
const scrollToError = () => void jest.mocked(isInView).mockReturnValue(true);

test.each([
  ['stays out of view', { alerts: [['No']] }],
  ['is the same as that of an earlier request', { loadError: 'No', alerts: [['No']] }],
  ['is scrolled into view', { meanwhile: scrollToError, alerts: [] }],
  ['is corrected', { meanwhile: () => action.setError(undefined), alerts: [] }],
  [
    'is covered by another screen',
    {
      // The provider's function reads the variable when called, so this needs no rerender.
      meanwhile: () => {
        isFocused = false;
      },
      alerts: [],
    },
  ],
  ['stays out of view after a question', { meanwhile: ask, later: answer, alerts: [['No']] }],
  [
    'is corrected by the answer to a question',
    {
      meanwhile: ask,
      later: () => {
        answer();
        action.setError(undefined);
      },
      alerts: [],
    },
  ],
  ['belongs to a request in the background', { act: () => {}, loadError: 'No', alerts: [] }],
])('an error that %s', async (_, { alerts, loadError, ...steps }: Case) => {
  jest.useFakeTimers();
  jest.spyOn(Alert, 'alert').mockImplementation(() => {});
  jest.mocked(showAlert).mockClear();
  jest.mocked(isInView).mockReturnValue(false);
  isFocused = true;
  await render(
    <NavigationContext.Provider value={{ isFocused: () => isFocused } as never}>
      <Page loadError={loadError} />
    </NavigationContext.Provider>,
  );
  await act(steps.act ?? fail);
  // Rows with a `meanwhile` step and no alerts pass only if nothing has been shown by now.
  await act(() => jest.advanceTimersByTime(500));
  await act(async () => steps.meanwhile?.());
  await act(() => jest.advanceTimersByTime(5000));
  await act(async () => steps.later?.());
  await act(() => jest.advanceTimersByTime(5000));
  expect(jest.mocked(showAlert).mock.calls).toEqual(alerts);
});

test('an error that is also in view on a covered screen', async () => {
  const covered = 'No chats';
  jest.useFakeTimers();
  jest.mocked(showAlert).mockClear();
  // Judges by the rendered text: 'No chats' is in view, 'No' isn't. The first contains the second,
  // so it would count as a visible place of the error if its screen weren't covered.
  jest.mocked(isInView).mockImplementation(({ props }) => props.children === covered);
  isFocused = true;
  await render(
    <>
      <NavigationContext.Provider value={{ isFocused: () => false } as never}>
        <FormError>{covered}</FormError>
      </NavigationContext.Provider>
      <Page />
    </>,
  );
  await act(fail);
  await act(() => jest.advanceTimersByTime(1000));
  expect(showAlert).toHaveBeenCalledWith('No');
});

interface Case {
  alerts: string[][];
  loadError?: string;
  /**
   * Replaces the failing request as the first step.
   */
  act?: () => unknown;
  meanwhile?: () => void;
  later?: () => void;
}
