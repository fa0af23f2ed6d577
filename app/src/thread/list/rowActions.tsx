/*
 * Builds the callbacks that message rows call, and keeps the state of the two sheets that some of
 * them open. Selecting or quoting stores a value here, which shows the matching sheet until it is
 * closed. Other actions go to the sending code, the conversation or the router. The caller has to
 * render `sheets`, otherwise selecting and quoting show nothing.
 */
import type { ThreadMessage } from '@wemblix/schema/thread';
import { router } from 'expo-router';
import { type ReactNode, useState } from 'react';

import { QuoteSheet } from '../../composer/quoteSheet';
import { SelectTextSheet } from '../../messages/messageMenuHost';
import type { ThreadRowActions } from '../../messages/messageProps';
import { useLatestActions } from '../../ui/latestActions';
import { useSpeakMessages } from '../../voice/readReplies';
import type { OpenConversation } from '../history/openConversation';
import type { ThreadFacts } from '../threadFacts';
import type { ThreadSend } from '../writing/threadSend';

/** Returns the actions of a message, and the sheets that some of them open. */
export function useRowActions(
  conversation: OpenConversation,
  { displayName, members, currentBot }: ThreadFacts,
  send: Pick<ThreadSend, 'replyTo' | 'react' | 'answer' | 'reload'>,
): { actions: ThreadRowActions; sheets: ReactNode } {
  const { target, spaceId, roster, transcript, read } = conversation;
  const { botId } = target;
  const [selecting, setSelecting] = useState<string>();
  // Holds the whole message, since it is needed again when the quote is sent on to `replyTo`.
  const [quoting, setQuoting] = useState<ThreadMessage>();
  const speak = useSpeakMessages({
    visibleMessages: transcript.visibleMessages,
    botId,
    spaceId,
    members,
    displayName,
    bots: roster.bots,
  });

  const actions = useLatestActions({
    reply: (message) => send.replyTo(message),
    quote: setQuoting,
    select: setSelecting,
    speak,
    react: send.react,
    markUnread: (message) => void read.markUnreadFrom(message),
    answer: send.answer,
    reload: send.reload,
    openBot: (id, name) => router.navigate({ pathname: '/thread', params: { botId: id, name } }),
    openComputer: (id, name) =>
      router.navigate({ pathname: '/computer', params: { botId: id, name } }),
    previewFile: (artifactId) =>
      router.navigate({ pathname: '/artifact', params: { artifactId, exact: '1' } }),
    // `target` is spread last, so its fields win over fields of the same name in `image`.
    previewImage: (image) =>
      router.navigate({ pathname: '/image', params: { ...image, ...target } }),
    openPeerChat: (peer) => {
      // The peer chat is opened from the side of this conversation's bot, so without a `botId`
      // there is nothing to open.
      if (!botId) return;
      const peerBotColor = roster.bots.find(({ id }) => id === peer.peerBotId)?.color;
      const own = { botId, botName: displayName, botColor: currentBot?.color };
      router.navigate({ pathname: '/peer-chat', params: { ...own, peerBotColor, ...peer } });
    },
    jump: conversation.showMessage,
    dismissChoice: conversation.dismissChoice,
    helperToggle: (_measure, toggle) => toggle(),
    // Does nothing in the live list. The page around a jump target puts its own function here.
    layout: () => {},
  } satisfies ThreadRowActions);

  // The text sheet stays mounted and gets `undefined` while closed. The quote sheet is mounted
  // only while a message is being quoted.
  const sheets = (
    <>
      <SelectTextSheet text={selecting} onClose={() => setSelecting(undefined)} />
      {quoting && (
        <QuoteSheet
          message={quoting}
          onCancel={() => setQuoting(undefined)}
          onQuote={(quote) => {
            send.replyTo(quoting, quote);
            setQuoting(undefined);
          }}
        />
      )}
    </>
  );
  return { actions, sheets };
}
