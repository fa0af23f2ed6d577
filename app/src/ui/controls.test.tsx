/*
 * Tests shared controls mostly as a user meets them: they are rendered, found by role, label or
 * text, pressed or typed into, and judged by what is shown and what their callbacks receive.
 * Several tests render again with other props to check that a control follows them. The last two
 * call plain functions for colors and menu positions.
 */
import { act, render, screen, userEvent, waitFor } from '@testing-library/react-native';
import { useState } from 'react';

import { afterPaint } from '../platform/afterPaint';
import { NativeActionButton } from './actionButton';
import { HeaderRowsEditor } from './headerRowsEditor';
import { MenuPicker } from './menuPicker';
import { menuPlacement } from './menuPlacement';
import { withAlpha } from './pressFeedback';
import { SettingsGroup, SettingsRow } from './settingsRows';
import { SettingsSwitch } from './switch';

/**
 * `getByRole` throws unless exactly one element matches, so a press also proves that the role and
 * the name are there.
 */
const press = (role: string, name: string) => userEvent.press(screen.getByRole(role, { name }));

test('a busy button keeps its label and ignores presses', async () => {
  const onPress = jest.fn();
  await render(<NativeActionButton label="Save" busy onPress={onPress} />);
  await press('button', 'Save');
  expect(onPress).not.toHaveBeenCalled();
  // The same button without `busy` must react, which shows that the press above was ignored and
  // didn't just miss.
  await screen.rerender(<NativeActionButton label="Save" selected={false} onPress={onPress} />);
  await press('button', 'Save');
  expect(onPress).toHaveBeenCalledTimes(1);
  screen.getByRole('button', { name: 'Save', selected: false });
});

test('renders nothing for a group without rows', async () => {
  // `false` and `null` are what conditional rows leave behind. Neither counts as a row, so the
  // label and footer disappear as well.
  const rows = (isShown: boolean) => (
    <SettingsGroup label="Danger" footer="Think twice">
      {isShown && <SettingsRow title="Delete" />}
      {null}
    </SettingsGroup>
  );
  await render(rows(false));
  expect(screen.toJSON()).toBeNull();
  await screen.rerender(rows(true));
  screen.getByRole('heading', { name: 'Danger' });
  // A row without a press handler must not present itself as a button.
  expect(screen.queryByRole('button')).toBeNull();
});

/**
 * Throws while rendering if `name` is missing. It is a component of its own so that the error
 * arises inside the group, not while the test builds its elements.
 */
const Row = ({ record }: { record: { name: string } }) => (
  <SettingsRow title={record.name.trim()} />
);

test('a row that fails to render does not affect other rows', async () => {
  // React logs render errors to the console, which would clutter the test output.
  const logged = jest.spyOn(console, 'error').mockImplementation();
  await render(
    <SettingsGroup>
      <SettingsRow title="Before" />
      <Row record={{} as { name: string }} />
      <SettingsRow title="After" />
    </SettingsGroup>,
  );
  // Restored before the assertions, so a failing one can't leave the console silent for later
  // tests.
  logged.mockRestore();
  screen.getByText('Before');
  screen.getByText('After');
});

// Of 70 rows, the first render shows 30 and the rest follow. Shrinking to 5 rows, as a search
// does, and growing back to 70 must start at 30 again.
test('a long group renders in steps, also after a search', async () => {
  const rows = (count: number) => (
    <SettingsGroup>
      {Array.from({ length: count }, (_, index) => (
        <SettingsRow key={String(index)} title={`Row ${index}`} />
      ))}
    </SettingsGroup>
  );
  const rendered = () => screen.getAllByText(/^Row/).length;
  await render(rows(70));
  expect(rendered()).toBe(30);
  await waitFor(() => expect(rendered()).toBe(70));
  await screen.rerender(rows(5));
  // Gives the group time to react to the short list before it grows; `act` applies the updates
  // made meanwhile.
  await act(() => new Promise<void>((done) => void afterPaint(done)));
  await screen.rerender(rows(70));
  expect(rendered()).toBe(30);
  await waitFor(() => expect(rendered()).toBe(70));
});

// The value comes from props and the mock doesn't change it, so the switch stays off and a press
// reports `true`, the opposite of `value`.
test('a switch has a label, and toggles by a press on its row', async () => {
  const onChange = jest.fn();
  const row = (disabled: boolean) => (
    <SettingsSwitch label="Sounds" value={false} disabled={disabled} onChange={onChange} />
  );
  await render(row(false));
  expect(screen.getByRole('switch', { name: 'Sounds' })).not.toBeChecked();
  await userEvent.press(screen.getByText('Sounds'));
  expect(onChange.mock.calls).toEqual([[true]]);
  await screen.rerender(row(true));
  await userEvent.press(screen.getByText('Sounds'));
  expect(onChange).toHaveBeenCalledTimes(1);
});

test('a picker shows the selected choice, or the first one, and opens a menu', async () => {
  const onChange = jest.fn();
  const choices = ['Fast', 'Thorough'].map((label) => ({ key: label.toLowerCase(), label }));
  const picker = (value: string, disabled = false) => (
    <MenuPicker label="Effort" {...{ choices, value, onChange, disabled }} />
  );
  // No choice has the key "gone", so the picker falls back to the first one, "Fast".
  await render(picker('gone'));
  expect(screen.getByRole('button', { name: 'Effort' })).toHaveAccessibilityValue({ text: 'Fast' });
  await press('button', 'Effort');
  await press('menuitemradio', 'Thorough');
  // The callback gets the key "thorough", not the label "Thorough".
  expect(onChange.mock.calls).toEqual([['thorough']]);

  await screen.rerender(picker('thorough', true));
  await press('button', 'Effort');
  expect(screen.queryByRole('menuitemradio')).toBeNull();
});

/**
 * Keeps the rows in state, as the editor only reports changes. It starts with seven, one below the
 * limit.
 */
function Headers({ saved }: { saved: string }) {
  const [rows, setRows] = useState(
    Array.from({ length: 7 }, (_, index) => ({ name: `x-${index}`, value: '' })),
  );
  return (
    <HeaderRowsEditor
      rows={rows}
      onChange={setRows}
      savedValuePlaceholder={({ name }) => name === saved}
    />
  );
}

test('edits up to eight headers', async () => {
  await render(<Headers saved="x-0" />);
  const names = () => screen.getAllByLabelText('Header name').map(({ props }) => props.value);
  // All values are empty, but only the row named `x-0` counts as saved, so a single field shows
  // the dots.
  expect(screen.getAllByPlaceholderText('••••••••')).toHaveLength(1);
  await press('button', 'Add header');
  // The first press makes eight rows and this one adds none. The button must still exist then, or
  // `press` would throw.
  await press('button', 'Add header');
  expect(names()).toHaveLength(8);
  await userEvent.type(screen.getAllByLabelText('Header name')[7]!, 'new');
  await userEvent.press(screen.getAllByRole('button', { name: 'Remove header' })[0]!);
  // Removing the first row must not mix up the others: the typed name moves from index 7 to 6.
  expect(names()).toEqual(['x-1', 'x-2', 'x-3', 'x-4', 'x-5', 'x-6', 'new']);
});

// Short hex digits are doubled, so `a` becomes `aa`, which is 170. An alpha in the color is
// replaced, not multiplied: `26` gives way to 0.12. A named color comes back unchanged.
test.each([
  ['#abc', 0.5, 'rgba(170, 187, 204, 0.5)'],
  ['#FCFCFC26', 0.12, 'rgba(252, 252, 252, 0.12)'],
  ['rgb(10, 20, 30)', 0.2, 'rgba(10, 20, 30, 0.2)'],
  ['red', 0.2, 'red'],
])('withAlpha(%s, %s) is %s', (color, alpha, expected) => {
  expect(withAlpha(color, alpha)).toBe(expected);
});

test('places a menu below or above its anchor, within the window', () => {
  const menu = { width: 200, height: 300 };
  const window = { width: 400, height: 800 };
  const place = (x: number, y: number) =>
    menuPlacement({ x, y, width: 40, height: 40 }, menu, window);
  // Fits below: the top is 100 + 40 = 140, and the menu ends at 440 of 800.
  expect(place(16, 100)).toEqual({ left: 16, top: 140 });
  // Below, it would end at 740 + 300 = 1040, so it goes above, at 700 - 300 = 400. The left edge
  // moves to 400 - 200 - 8 = 192 to keep a margin of 8.
  expect(place(350, 700)).toEqual({ left: 192, top: 400 });
  // A menu of 700 fits neither below nor above, so it covers the anchor and ends 8 before the
  // window's edge: 800 - 700 - 8 = 92.
  expect(
    menuPlacement({ x: 0, y: 200, width: 9, height: 9 }, { width: 9, height: 700 }, window),
  ).toEqual({ left: 8, top: 92 });
});
