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

/** What it asks, or the first sentence of what it says. */
function gist({ blocks }: ThreadMessage): string | undefined {
  const question = blocks.find((block) => block.kind === 'ask' && block.status !== 'answered');
  const [first] = toUtterances(speechFromBlocks(question ? [question] : blocks));
  return first ?? titleOf(blocks);
}

/** For a message without words: the question or the title on its card, or the name of its file. */
function titleOf(blocks: ThreadMessage['blocks']): string | undefined {
  const [piece] = isCenteredAgentEvent(blocks) ? [] : messagePieces(blocks);
  if (piece?.kind === 'text') return piece.text;
  const block = piece?.kind === 'attachments' ? piece.attachments[0] : piece?.block;
  return block && replyBlockText(block);
}

/** Tells whoever uses a screen reader that a bot has answered. The rest can be read in the chat. */
export function useReplyAnnounced({ view, visible }: OpenConversation, facts: ThreadFacts): void {
  const { snapshot, showingSaved } = view;
  const isKnown = snapshot !== undefined && !showingSaved;
  const newest = snapshot?.messages.findLast(
    (message) => message.role === 'bot' && !isLiveMessage(message),
  );
  const tell = useEffectEvent(() => {
    // They are heard as it is.
    const isSpeaking = isCallAudioBusy() || getVoicePlaybackState().status !== 'idle';
    if (!newest || !visible || isSpeaking || facts.currentBot?.autoSpeak) return;
    const text = gist(newest);
    const name = memberName(facts.members, newest.botId) ?? facts.displayName;
    if (text) announce(`${name}: ${text}`);
  });

  const heard = useRef<{ messageId?: string }>(undefined);
  const messageId = newest?.id;
  useEffect(() => {
    if (!isKnown) return;
    const isNew = heard.current !== undefined && heard.current.messageId !== messageId;
    heard.current = { messageId };
    if (isNew) tell();
  }, [isKnown, messageId]);
}
