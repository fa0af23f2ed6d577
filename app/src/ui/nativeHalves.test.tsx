import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { View } from 'react-native';

import { presentMessageActionSheet } from './actionSheet';
import { AndroidMessageActionSheetHost } from './materialActionSheet';
import { MaterialSheet } from './materialSheet';
import { MaterialSwitch } from './materialSwitch';
import { SheetCloseButton } from './sheet';

// What only a phone draws: the library as it is, on stand-ins for the phone's own views.
const mockSlideDown = jest.fn(async () => {});
jest.mock('expo', () => {
  const { createElement, useImperativeHandle } = jest.requireActual('react');
  return {
    ...jest.requireActual('expo'),
    requireNativeModule: () => ({ getMaterialColors: () => ({}) }),
    requireNativeView: (_module: string, name: string) =>
      function NativeView({ ref, ...props }: { ref?: unknown }) {
        useImperativeHandle(ref, () => ({ hide: mockSlideDown }));
        // These views know nothing of `pointerEvents`.
        return createElement(name, { ...props, pointerEvents: undefined });
      },
  };
});
const views = (name: string) => screen.container.queryAll(({ type }) => (type as string) === name);
const view = (name: string) => views(name)[0]!;
const settle = () => act(() => new Promise((resolve) => setTimeout(resolve)));

test('a click opens a menu, for a screen reader that clicks the button itself too', async () => {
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
  expect(views('HostView')).toHaveLength(0);
  await fireEvent(button, 'clickCapture');
  await settle();
  expect(view('DropdownMenuView').props.expanded).toBe(true);
  expect(views('TextView').map(({ props }) => props.text)).toEqual(['Rename', 'Move to', 'Work']);

  await act(() => view('DropdownMenuItemView').props.onItemPressed());
  expect(onPressAction.mock.calls).toEqual([[{ nativeEvent: { event: 'rename' } }]]);
  expect(view('DropdownMenuView').props.expanded).toBe(false);
  await fireEvent.press(button);
  expect(view('DropdownMenuView').props.expanded).toBe(true);
});

test('an action of a sheet opens another sheet, in a view of its own', async () => {
  await render(<AndroidMessageActionSheetHost />);
  const words = { cancel: 'Cancel', more: 'More', colorScheme: 'light' } as const;
  const report = () =>
    presentMessageActionSheet({ ...words, actions: [{ text: 'Spam', onPress() {} }] });
  await act(() =>
    presentMessageActionSheet({ ...words, actions: [{ text: 'Report', onPress: report }] }),
  );
  const first = view('ModalBottomSheetView');
  const { modifiers } = view('ListItemView').props;
  const press = modifiers.find(({ $type }: { $type: string }) => $type === 'clickable');
  await act(() => press.eventListener());
  await settle();
  expect(mockSlideDown).toHaveBeenCalledTimes(1);
  expect(view('TextView').props.text).toBe('Spam');
  expect(view('ModalBottomSheetView')).not.toBe(first);
});

test('a sheet slides down before it is left out', async () => {
  const onClose = jest.fn();
  await render(
    <MaterialSheet label="Error" onClose={onClose}>
      <SheetCloseButton onPress={onClose} />
    </MaterialSheet>,
  );
  mockSlideDown.mockClear();
  await fireEvent.press(screen.getByRole('button', { name: 'Close' }));
  expect(mockSlideDown).toHaveBeenCalledTimes(1);
  await settle();
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('a switch speaks and is pressed as one, whatever is drawn in it', async () => {
  const onValueChange = jest.fn();
  await render(<MaterialSwitch value accessibilityLabel="Sounds" onValueChange={onValueChange} />);
  await fireEvent.press(screen.getByRole('switch', { name: 'Sounds', checked: true }));
  expect(onValueChange).toHaveBeenCalledWith(false);
  expect(view('SwitchView').props.value).toBe(true);

  // In a row that is a switch itself, the keyboard must not find a second one.
  await screen.rerender(<MaterialSwitch value tabIndex={-1} onValueChange={onValueChange} />);
  expect(screen.getByRole('switch').props.tabIndex).toBe(-1);
});
