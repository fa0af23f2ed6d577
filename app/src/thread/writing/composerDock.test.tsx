/*
 * Renders the dock with default props that each test overrides through a helper, and checks it
 * through its callbacks and visible text. Jest has no layout engine, so the first test fires
 * layout events by hand to drive the reported height. The second covers the reply preview and
 * removing an attachment.
 */
import { fireEvent, render, screen, userEvent } from '@testing-library/react-native';
import { aMessage } from '@wemblix/client/testing';
import { Text } from 'react-native';

import { ThreadComposerDock, type ThreadComposerDockProps } from './composerDock';

const onHeight = jest.fn();
const onRemoveAttachment = jest.fn();
const attachment = (name: string) => ({
  id: name,
  name,
  mimeType: 'text/plain',
  contentBase64: '',
  threadKey: 'mira',
});
const dock = (own: Partial<ThreadComposerDockProps> = {}) => (
  <ThreadComposerDock
    notice={<Text>Offline</Text>}
    onHeight={onHeight}
    replyAuthor="Mira"
    onDismissReply={() => {}}
    attachments={[attachment('a.txt'), attachment('b.txt')]}
    onRemoveAttachment={onRemoveAttachment}
    {...own}
  >
    <Text>Composer</Text>
  </ThreadComposerDock>
);

test('reports its height without the padding for the keyboard', async () => {
  await render(dock());
  // The handler sits on a container, so the event starts at the parent of the text and climbs to
  // the nearest onLayout.
  const layout = (text: string, height: number) =>
    fireEvent(screen.getByText(text).parent!, 'layout', { nativeEvent: { layout: { height } } });
  await layout('Offline', 30);
  await layout('Composer', 100);
  // Notice, composer and the smallest resting padding: 154 in total.
  expect(onHeight).toHaveBeenLastCalledWith(30 + 100 + 24);
  await screen.rerender(dock({ hidden: true }));
  // Hiding drops the 100 and the 24 without a new layout event.
  expect(onHeight).toHaveBeenLastCalledWith(30);
  expect(screen.queryByText('Composer')).toBeNull();
});

test('shows the message to reply to, and the attachments', async () => {
  const image = {
    kind: 'image',
    artifactId: 'cat',
    mimeType: 'image/png',
    name: 'cat.png',
  } as const;
  await render(dock({ replyTarget: aMessage({ role: 'bot', blocks: [image] }) }));
  screen.getByText('Photo');
  await screen.rerender(dock({ replyTarget: aMessage(), replyQuote: 'two\n lines' }));
  screen.getByText('two lines');
  await userEvent.press(screen.getByRole('button', { name: 'Remove b.txt' }));
  expect(onRemoveAttachment.mock.calls).toEqual([['b.txt']]);
});
