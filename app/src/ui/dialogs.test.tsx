/*
 * These tests drive `TextFieldDialog` and `ProfileEditDialog` as a user would, by typing and
 * pressing buttons, and then check which texts reached the callbacks. The first dialog is
 * controlled, so a small wrapper holds its text. The second is opened through its edit button and
 * decides by itself which text to show on each opening. The tests cover blank and empty texts, the
 * `saving` state, limits, and what remains of a text after a failed save.
 */
import { fireEvent, render, screen, userEvent } from '@testing-library/react-native';
import { limitBotRole } from '@wemblix/schema/bots';
import { useState } from 'react';

import { ProfileEditDialog } from './textEditing';
import { TextFieldDialog } from './textFieldDialog';

const button = (name: string) => screen.getByRole('button', { name });

const onSubmit = jest.fn();
const onClose = jest.fn();
/**
 * Keeps the text in state, so that a rerender with another `saving` leaves the typed text in
 * place.
 */
function Dialog({ saving }: { saving: boolean }) {
  const [text, setText] = useState('');
  return (
    <TextFieldDialog
      title="Add rule"
      label="Tool name"
      submitLabel="Add"
      value={text}
      saving={saving}
      onChange={setText}
      onSubmit={onSubmit}
      onClose={onClose}
    />
  );
}

test('submits a text unless it is blank, and waits while saving', async () => {
  await render(<Dialog saving={false} />);
  const field = () => screen.getByLabelText('Tool name');
  await userEvent.type(field(), '  ', { submitEditing: true });
  expect(button('Add')).toBeDisabled();
  expect(onSubmit).not.toHaveBeenCalled();
  // Typing appends to the two spaces, so the text becomes "  mail". The return key and the button
  // each submit it once, with the spaces untrimmed.
  await userEvent.type(field(), 'mail', { submitEditing: true });
  await userEvent.press(button('Add'));
  expect(onSubmit.mock.calls).toEqual([['  mail'], ['  mail']]);

  // The text is still "  mail", so from here on the button can be disabled only because of
  // `saving`.
  await screen.rerender(<Dialog saving />);
  await userEvent.press(button('Cancel'));
  expect(button('Add')).toBeDisabled();
  expect(field()).toBeDisabled();
  expect(onClose).not.toHaveBeenCalled();
});

test('accepts an empty text, and limits the length', async () => {
  const onCommit = jest.fn();
  const limit = (text: string) => text.slice(0, 4);
  await render(
    <ProfileEditDialog
      label="Role"
      editLabel="Edit role"
      value="Cook"
      maxLength={32}
      limit={limit}
      onCommit={onCommit}
    />,
  );
  // The pattern matches an empty text too, so it finds the field whatever it contains, and finds
  // nothing once the dialog is closed.
  const field = () => screen.getByDisplayValue(/.*/);
  await userEvent.press(button('Edit role'));
  await userEvent.type(field(), 'ed');
  await userEvent.press(button('Save'));
  await userEvent.press(button('Edit role'));
  await userEvent.clear(field());
  await userEvent.press(button('Save'));
  await userEvent.press(button('Edit role'));
  await userEvent.press(button('Cancel'));
  // "Cooked" is cut to "Cook", which is committed although it equals `value`. The empty text is
  // committed too, and cancelling adds no third call.
  expect(onCommit.mock.calls).toEqual([['Cook'], ['']]);
  expect(screen.queryByDisplayValue(/.*/)).toBeNull();
});

test('offers a text again if it could not be saved, until it is cancelled or the value changes', async () => {
  const commits: string[] = [];
  const role = (value: string) => (
    <ProfileEditDialog
      label="Role"
      editLabel="Edit role"
      value={value}
      maxLength={32}
      onCommit={async (text) => {
        commits.push(text);
        // Only "Baker" counts as saved; any other text resolves to false, which is a failed save.
        return text === 'Baker';
      }}
    />
  );
  const field = () => screen.getByDisplayValue(/.*/);
  const open = () => userEvent.press(button('Edit role'));
  const save = async (text: string) => {
    await userEvent.clear(field());
    await userEvent.type(field(), text);
    await userEvent.press(button('Save'));
  };
  await render(role('Cook'));
  await open();
  await save('Chef');
  await open();
  expect(field()).toHaveProp('value', 'Chef');
  await userEvent.press(button('Cancel'));
  await open();
  expect(field()).toHaveProp('value', 'Cook');

  await save('Chef');
  // The new value replaces the "Chef" that failed a second time.
  await screen.rerender(role('Waiter'));
  await open();
  expect(field()).toHaveProp('value', 'Waiter');
  await save('Baker');
  await open();
  // "Baker" was saved, so it isn't offered again. The field shows `value`, which this test leaves
  // at "Waiter".
  expect(field()).toHaveProp('value', 'Waiter');
  expect(commits).toEqual(['Chef', 'Chef', 'Baker']);
});

test('drops words that exceed the limit instead of joining them', async () => {
  const onCommit = jest.fn();
  await render(
    <ProfileEditDialog
      label="Role"
      editLabel="Edit role"
      value=""
      maxLength={32}
      limit={limitBotRole}
      onCommit={onCommit}
    />,
  );
  await userEvent.press(button('Edit role'));
  // Letters arrive one by one. A limit that removed the space after "the" at once would turn the
  // rest into "thekitchen".
  await userEvent.type(screen.getByDisplayValue(''), 'Head of the kitchen');
  await userEvent.press(button('Save'));
  expect(onCommit).toHaveBeenCalledWith('Head of the');

  // A space before another word, to insert a word there.
  await userEvent.press(button('Edit role'));
  const field = screen.getByDisplayValue('');
  // Sets the whole text in one change, since typing could only append to the end.
  await fireEvent.changeText(field, 'Head  kitchen');
  expect(field).toHaveProp('value', 'Head  kitchen');
});
