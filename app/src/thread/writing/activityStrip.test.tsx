/*
 * Checks which text the strip shows as the server's reachability and the bot's setup change.
 */
import { act, render, screen } from '@testing-library/react-native';
import { aBot } from '@wemblix/client/testing';

import { noteServerAnswer, noteServerUnreachable } from '../../server/reachability';
import { ActivityStrip } from './activityStrip';

test("shows a connection error instead of the bot's activity", async () => {
  await render(<ActivityStrip bot={aBot()} status="running" composing={false} />);
  screen.getByText('Working on your task…');
  // Reachability is shared state outside the component, so the strip must follow it without new
  // properties. The answer with status 200 also restores it for the next test.
  await act(noteServerUnreachable);
  screen.getByText('Could not reach the server');
  expect(screen.queryByText('Working on your task…')).toBeNull();
  await act(() => noteServerAnswer(200));
  screen.getByText('Working on your task…');
});

test('does not show a bot without a model as active', async () => {
  await render(<ActivityStrip bot={aBot()} status="idle" composing={false} needsModel />);
  // Without a model an idle bot cannot work, so calling it active would mislead the user.
  expect(screen.queryByText('Online and active')).toBeNull();
  await screen.rerender(<ActivityStrip bot={aBot()} status="idle" composing={false} />);
  screen.getByText('Online and active');
});
