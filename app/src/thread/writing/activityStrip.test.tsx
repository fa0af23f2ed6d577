import { act, render, screen } from '@testing-library/react-native';
import { aBot } from '@wemblix/client/testing';

import { noteServerAnswer, noteServerUnreachable } from '../../server/reachability';
import { ActivityStrip } from './activityStrip';

test('tells of a lost connection in place of what the bot is doing', async () => {
  await render(<ActivityStrip bot={aBot()} status="running" composing={false} />);
  screen.getByText('Working on your task…');
  await act(noteServerUnreachable);
  screen.getByText('Could not reach the server');
  expect(screen.queryByText('Working on your task…')).toBeNull();
  await act(() => noteServerAnswer(200));
  screen.getByText('Working on your task…');
});

test('a bot without a model is not called active', async () => {
  await render(<ActivityStrip bot={aBot()} status="idle" composing={false} needsModel />);
  expect(screen.queryByText('Online and active')).toBeNull();
  await screen.rerender(<ActivityStrip bot={aBot()} status="idle" composing={false} />);
  screen.getByText('Online and active');
});
