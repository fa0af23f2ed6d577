import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { StyleSheet, View, type ViewStyle } from 'react-native';

import { NativeActionButton } from './actionButton';
import { presentMessageActionSheet } from './actionSheet';
import { FormScrollView } from './formScrollView';
import { AndroidMessageActionSheetHost } from './materialActionSheet';
import { MaterialSheet } from './materialSheet';
import { MaterialSwitch } from './materialSwitch';
import { SheetCloseButton } from './sheet';
import { Touchable } from './touchable';

// Native components: the real library, with stand-ins for its Android views.
const mockSlideDown = jest.fn(async () => {});
// Jest moves this call above the imports and lets the factory use outer variables only if their
// names start with `mock`. `mockSlideDown` is read when a view renders, by which time it has been
// assigned.
jest.mock('expo', () => {
  const { createElement, useImperativeHandle } = jest.requireActual('react');
  return {
    ...jest.requireActual('expo'),
    // An empty set of colors is enough, as no test here checks one.
    requireNativeModule: () => ({ getMaterialColors: () => ({}) }),
    requireNativeView: (_module: string, name: string) =>
      function NativeView({ ref, ...props }: { ref?: unknown }) {
        // Gives the ref of any native view a `hide` method that resolves at once, so code that
        // waits for the slide goes on without an animation.
        useImperativeHandle(ref, () => ({ hide: mockSlideDown }));
        // The native views ignore `pointerEvents`.
        return createElement(name, { ...props, pointerEvents: undefined });
      },
  };
});
/**
 * Finds elements by the name passed to `requireNativeView`, since these views have no role or text
 * to query by.
 */
const views = (name: string) => screen.container.queryAll(({ type }) => (type as string) === name);
const view = (name: string) => views(name)[0]!;
// One test below installs fake timers. Left in place, they would keep the timeout in
// `flushPromises` from firing and block later tests.
afterEach(() => jest.useRealTimers());
/**
 * Waits for a real timer, which fires only after the promise callbacks already queued have run,
 * and applies the resulting state updates inside `act`.
 */
const flushPromises = () => act(() => new Promise((resolve) => setTimeout(resolve)));

test('a click opens a menu, also if a screen reader clicks the child', async () => {
  const { MenuView } = jest.requireActual<typeof import('./menu')>('./menu');
  const onPressAction = jest.fn();
  await render(
    <MenuView
      actions={[
        { id: 'rename', title: 'Rename' },
        { title: 'Move to', subactions: [{ title: 'Work' }] },
      ]}
      onPressAction={onPressAction}
    >
      <View accessible tabIndex={0} role="button" accessibilityLabel="More" />
    </MenuView>,
  );
  const button = screen.getByRole('button', { name: 'More' });
  // No Compose view exists before the first click; the menu is rendered on demand.
  expect(views('HostView')).toHaveLength(0);
  await fireEvent(button, 'clickCapture');
  await flushPromises();
  expect(view('DropdownMenuView').props.expanded).toBe(true);
  // The items of the submenu are rendered along with its parent, in order.
  expect(views('TextView').map(({ props }) => props.text)).toEqual(['Rename', 'Move to', 'Work']);

  // Both calls happen within one `act`, so no render comes between them. The menu has to ignore
  // the second by itself, and the action is reported once.
  await act(() => {
    // The second tap comes while the menu closes.
    view('DropdownMenuItemView').props.onItemPressed();
    view('DropdownMenuItemView').props.onItemPressed();
  });
  expect(onPressAction.mock.calls).toEqual([[{ nativeEvent: { event: 'rename' } }]]);
  expect(view('DropdownMenuView').props.expanded).toBe(false);
  // The menu must open again after it was closed, this time by an ordinary press.
  await fireEvent.press(button);
  expect(view('DropdownMenuView').props.expanded).toBe(true);
});

test('Android is told when a control is enabled again or loses its border', async () => {
  await render(<Touchable role="button" disabled />);
  await screen.rerender(<Touchable role="button" />);
  // `disabled: false` has to be stated: `toMatchObject` fails if the key is left out, as it would
  // be if the state were merely dropped.
  expect(screen.getByRole('button').props.accessibilityState).toMatchObject({ disabled: false });

  await render(<NativeActionButton label="Yes" selected={false} />);
  await screen.rerender(<NativeActionButton label="Yes" selected />);
  const style = StyleSheet.flatten(screen.getByRole('button').props.style as ViewStyle);
  // The border that the unselected button may have must be reset with an explicit 0 instead of
  // leaving the width out.
  expect(style.borderWidth).toBe(0);
});

test('Android scrolls to a focused field for screen readers, but not away from a finger', async () => {
  await render(<FormScrollView testID="form" />);
  const form = () => screen.getByTestId('form');
  // Each round starts by checking that the previous one restored the prop, so a touch that the
  // system cancels counts as ended too.
  for (const end of ['touchEnd', 'touchCancel']) {
    expect(form()).toHaveProp('scrollsChildToFocus', true);
    await fireEvent(form(), 'touchStart');
    expect(form()).toHaveProp('scrollsChildToFocus', false);
    await fireEvent(form(), end);
  }
  // Covers the last round, whose result the loop itself doesn't check.
  expect(form()).toHaveProp('scrollsChildToFocus', true);
});

test.each([
  ['a list', 'waits, as the touch may start to scroll', false],
  ['a page without scrolling', 'appears at once', true],
])('in %s, the feedback of a press %s', async (_, __, isImmediate) => {
  // Time stands still unless it is advanced, so feedback that waits for a delay can't appear
  // during the test.
  jest.useFakeTimers();
  // Takes the real component past any mock, as the touchable must find an actual scrolling parent
  // for the delay to apply.
  const { default: ScrollView } = jest.requireActual(
    'react-native/Libraries/Components/ScrollView/ScrollView',
  );
  const Parent = isImmediate ? View : ScrollView;
  const feedback = jest.fn();
  const onPress = jest.fn();
  await render(
    <Parent>
      <Touchable role="button" onPressIn={feedback} onPress={onPress} />
    </Parent>,
  );
  // The bare minimum of an event for the press handling: it can be persisted, and its target can
  // be measured.
  const event = { persist() {}, currentTarget: { measure() {} }, nativeEvent: {} };
  const touch = (type: string) => fireEvent(screen.getByRole('button'), type, event);
  await touch('responderGrant');
  expect(feedback).toHaveBeenCalledTimes(isImmediate ? 1 : 0);
  // Ends the first touch without a press, as when a list takes over to scroll. The counter is then
  // cleared so that the tap below starts from 0.
  await touch('responderTerminate');
  feedback.mockClear();

  // A tap is shorter than the delay.
  await touch('responderGrant');
  await touch('responderRelease');
  // Even in a list, where the delay hasn't passed on release, the feedback is still given once,
  // together with one press.
  expect([feedback, onPress].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

test('screen readers and switches can do what a long press and an expanded row do', async () => {
  const onPress = jest.fn();
  const onLongPress = jest.fn();
  await render(
    <Touchable role="button" aria-expanded onPress={onPress} onLongPress={onLongPress} />,
  );
  const { accessibilityActions } = screen.getByRole('button').props;
  // The second action depends on the state of the row: an expanded one offers `collapse`.
  expect(accessibilityActions).toEqual([{ name: 'longpress' }, { name: 'collapse' }]);
  // Hides the imported `act` within this test.
  const act = (actionName: string) =>
    fireEvent(screen.getByRole('button'), 'accessibilityAction', { nativeEvent: { actionName } });
  await act('longpress');
  // A long press must not count as a press as well, hence 0 and 1. Collapsing then calls `onPress`
  // for the first time.
  expect([onPress, onLongPress].map(({ mock }) => mock.calls.length)).toEqual([0, 1]);
  await act('collapse');
  expect(onPress).toHaveBeenCalledTimes(1);
});

test('an action of a sheet can open another sheet', async () => {
  await render(<AndroidMessageActionSheetHost />);
  const words = { cancel: 'Cancel', more: 'More', colorScheme: 'light' } as const;
  // Runs as the action of the first sheet and presents the second one while the first is still
  // closing.
  const report = () =>
    presentMessageActionSheet({ ...words, actions: [{ text: 'Spam', onPress() {} }] });
  await act(() =>
    presentMessageActionSheet({ ...words, actions: [{ text: 'Report', onPress: report }] }),
  );
  const first = view('ModalBottomSheetView');
  const { modifiers } = view('ListItemView').props;
  // The press handler of a list item isn't a prop of its own but sits in the `clickable` modifier.
  const press = modifiers.find(({ $type }: { $type: string }) => $type === 'clickable');
  await act(() => press.eventListener());
  await flushPromises();
  expect(mockSlideDown).toHaveBeenCalledTimes(1);
  expect(view('TextView').props.text).toBe('Spam');
  // A different element shows that the second sheet was mounted anew and didn't reuse the view
  // that had just been hidden.
  expect(view('ModalBottomSheetView')).not.toBe(first);
});

test('a sheet slides down before it is removed', async () => {
  const onClose = jest.fn();
  await render(
    <MaterialSheet label="Error" onClose={onClose}>
      <SheetCloseButton onPress={onClose} />
    </MaterialSheet>,
  );
  // The mock is shared by all tests, and the one before this has already called it.
  mockSlideDown.mockClear();
  await fireEvent.press(screen.getByRole('button', { name: 'Close' }));
  expect(mockSlideDown).toHaveBeenCalledTimes(1);
  await flushPromises();
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('a switch handles presses and accessibility itself', async () => {
  const onValueChange = jest.fn();
  await render(<MaterialSwitch value accessibilityLabel="Sounds" onValueChange={onValueChange} />);
  await fireEvent.press(screen.getByRole('switch', { name: 'Sounds', checked: true }));
  expect(onValueChange).toHaveBeenCalledWith(false);
  // The switch is controlled: it reports `false` but goes on showing `true`, because the parent
  // hasn't passed a new value.
  expect(view('SwitchView').props.value).toBe(true);

  // If the row itself is a switch, the keyboard must not focus a second one.
  await screen.rerender(<MaterialSwitch value tabIndex={-1} onValueChange={onValueChange} />);
  expect(screen.queryByRole('switch')).toBeNull();
});
