/*
 * Checks that dictation delays automatic reading but doesn't drop the reply. The hook gets an
 * empty thread first, then a reply while dictation is on.
 */
import { act, renderHook } from '@testing-library/react-native';
import { aMessage } from '@wemblix/client/testing';
import type { ThreadSnapshot } from '@wemblix/schema/thread';

import { dictating } from './dictating';
import { useAutoSpeakReply } from './readReplies';
import { speakText } from './speechEngine';

jest.mock('./speechEngine', () => ({ speakText: jest.fn(async () => true) }));

test('a reply that arrives during dictation is read aloud afterwards', async () => {
  const bot = { id: 'mira', name: 'Mira', color: '#abc', autoSpeak: true };
  const reply = aMessage({ role: 'bot', blocks: [{ kind: 'text', text: 'Done.' }] });
  const input = (messages: ThreadSnapshot['messages']) => {
    const snapshot: ThreadSnapshot = {
      threadId: 't',
      cursor: 1,
      messages,
      olderCursor: null,
      run: null,
    };
    return { bot, spaceId: null, snapshot, showingSaved: false, visible: true };
  };
  // Starting without messages makes the later reply count as new rather than as history.
  const { rerender } = await renderHook(useAutoSpeakReply, { initialProps: input([]) });
  await act(() => dictating.set(true));
  await rerender(input([reply]));
  expect(speakText).not.toHaveBeenCalled();
  // The props stay the same here. The change of the `dictating` store alone must make the hook
  // decide again.
  await act(() => dictating.set(false));
  expect(speakText).toHaveBeenCalledWith('Done.', expect.anything());
});
