/*
 * Tests the action sheet in both of its modes: paged alerts while no host is mounted, and a stored
 * sheet while one is. The native alert is mocked, so the tests read the buttons from its last call
 * and press them by hand. The sheet module keeps its state between tests, so the second test
 * unmounts its host at the end.
 */
import { Alert } from 'react-native';

import {
  dismissMessageActionSheet,
  getMessageActionSheet,
  mountMessageActionSheetHost,
  presentMessageActionSheet,
  selectMessageActionSheet,
} from './actionSheet';

const shown = jest.spyOn(Alert, 'alert').mockImplementation(() => {});
/**
 * A timer fires after the pending promise callbacks, which gives the next alert or the chosen
 * action time to happen.
 */
const flushPromises = () => new Promise((resolve) => setTimeout(resolve));
const chosen: string[] = [];
const present = (...texts: string[]) => {
  presentMessageActionSheet({
    actions: texts.map((text) => ({ text, onPress: () => void chosen.push(text) })),
    colorScheme: 'light',
    cancel: 'Cancel',
    more: 'More',
  });
  // Undefined without a host, despite the assertion; those calls ignore the result.
  return getMessageActionSheet()!;
};
beforeEach(() => {
  chosen.length = 0;
  shown.mockClear();
});

test('without a host, shows the actions in alerts with three buttons each', async () => {
  present('a', 'b', 'c', 'd', 'e', 'f');
  const pages: string[][] = [];
  // Six actions exceed three, so two are shown with "More". The remaining four split again, and
  // the last two leave room for "Cancel".
  for (const next of ['More', 'More', 'f']) {
    await flushPromises();
    const buttons = shown.mock.lastCall![2]!;
    pages.push(buttons.map(({ text }) => text!));
    buttons.find(({ text }) => text === next)!.onPress!();
  }
  await flushPromises();
  expect(pages).toEqual([
    ['a', 'b', 'More'],
    ['c', 'd', 'More'],
    ['e', 'f', 'Cancel'],
  ]);
  expect(chosen).toEqual(['f']);

  // Exactly three actions fill the alert, leaving neither "More" nor "Cancel".
  present('a', 'b', 'c');
  await flushPromises();
  const [, , last] = shown.mock.lastCall![2]!;
  expect(shown.mock.lastCall![2]).toHaveLength(3);
  last!.onPress!();
  await flushPromises();
  expect(chosen).toEqual(['f', 'c']);
});

test('runs one action, once, after the sheet has closed', async () => {
  const unmount = mountMessageActionSheetHost();
  const sheet = present('a', 'b');
  let close = () => {};
  // Each call stores a new resolver in `close`, so the test decides when that sheet finishes
  // closing.
  const closing = () => new Promise<void>((resolve) => (close = resolve));
  const first = selectMessageActionSheet(sheet, 0, closing);
  // Ignored because an action of this sheet was already selected, even though it has not run yet.
  await selectMessageActionSheet(sheet, 1, async () => {});
  expect(chosen).toEqual([]);
  close();
  await first;
  expect(chosen).toEqual(['a']);
  expect(getMessageActionSheet()).toBeUndefined();

  const replaced = present('old');
  const late = selectMessageActionSheet(replaced, 0, closing);
  const next = present('new');
  // Must not clear the store, which now holds the newer sheet.
  dismissMessageActionSheet(replaced);
  close();
  await late;
  expect(getMessageActionSheet()).toBe(next);

  // A failed closing still removes the sheet but does not run its action.
  await selectMessageActionSheet(next, 0, () => Promise.reject(new Error('stuck')));
  expect(getMessageActionSheet()).toBeUndefined();
  expect(chosen).toEqual(['a']);

  unmount();
  present('x');
  await flushPromises();
  // The single alert is the one for "x"; the sheets shown with a host used none.
  expect(shown).toHaveBeenCalledTimes(1);
});
