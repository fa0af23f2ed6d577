/*
 * Announces the newest finished bot message when it changes. The effect compares message ids and
 * leaves the wording, and the decision to stay silent, to an effect event that sees the latest
 * props.
 */
import {
  isCenteredAgentEvent,
  memberName,
  messagePieces,
  replyBlockText,
} from '@wemblix/client/messages';
import { isLiveMessage } from '@wemblix/client/thread';
import { speechFromBlocks, toUtterances } from '@wemblix/client/voice';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { useEffect, useEffectEvent, useRef } from 'react';

import { announce } from '../platform/announce';
import { isCallAudioBusy } from '../voice/callAudioHold';
import { getVoicePlaybackState } from '../voice/playbackState';
import type { OpenConversation } from './history/openConversation';
import type { ThreadFacts } from './threadFacts';

/** Returns the open question of a message, or its first sentence. */
function gist({ blocks }: ThreadMessage): string | undefined {
  // An open question takes precedence over the text before it. If the chosen blocks contain no
  // speech, the title is taken from the whole message.
  const question = blocks.find((block) => block.kind === 'ask' && block.status !== 'answered');
  const [first] = toUtterances(speechFromBlocks(question ? [question] : blocks));
  return first ?? titleOf(blocks);
}

/** Returns the title or question of a card, or the name of a file, for messages without text. */
function titleOf(blocks: ThreadMessage['blocks']): string | undefined {
  // Centered events yield no piece, hence no title and no announcement.
  const [piece] = isCenteredAgentEvent(blocks) ? [] : messagePieces(blocks);
  if (piece?.kind === 'text') return piece.text;
  const block = piece?.kind === 'attachments' ? piece.attachments[0] : piece?.block;
  return block && replyBlockText(block);
}

/** Announces new replies to screen readers, each with its first sentence. */
export function useReplyAnnounced({ view, visible }: OpenConversation, facts: ThreadFacts): void {
  const { snapshot, showingSaved } = view;
  const isKnown = snapshot !== undefined && !showingSaved;
  const newest = snapshot?.messages.findLast(
    (message) => message.role === 'bot' && !isLiveMessage(message),
  );
  const announceReply = useEffectEvent(() => {
    // The reply is read aloud anyway.
    const isSpeaking = isCallAudioBusy() || getVoicePlaybackState().status !== 'idle';
    // The id has been recorded by now, so a reply skipped here isn't announced later.
    if (!newest || !visible || isSpeaking || facts.currentBot?.autoSpeak) return;
    const text = gist(newest);
    const name = memberName(facts.members, newest.botId) ?? facts.displayName;
    if (text) announce(`${name}: ${text}`);
  });

  // Undefined until the conversation has loaded; that first state is only recorded. An object
  // without an id stands for a conversation that has no reply yet, so its first reply is
  // announced.
  const latest = useRef<{ messageId?: string }>(undefined);
  const messageId = newest?.id;
  useEffect(() => {
    if (!isKnown) return;
    const isNew = latest.current !== undefined && latest.current.messageId !== messageId;
    latest.current = { messageId };
    if (isNew) announceReply();
  }, [isKnown, messageId]);
}
