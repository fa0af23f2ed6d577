import type { BlockOfKind, MessageReaction, ThreadMessage } from '@wemblix/schema/thread';
import { applyLocalChoiceDismissals } from '../messages/choices';
import { projectBotMentions } from '../messages/createdBots';
import { hasVisibleMessagePresentation } from '../messages/messagePieces';
import { projectMessageReactions } from '../messages/reactionReplies';
import { shouldShowBotSenderName } from '../messages/speakers';
import {
  expandPeerReplies,
  foldPeerReplies,
  type PeerExchangeLine,
  peerExchangeLines,
} from './peerExchanges';
import { latestArrivalMessage } from './scrollFollow';

/** Changes that the user made on this screen. They aren't sent to the server. */
export interface TranscriptChanges {
  /** By message id, the questions of dismissed choices. */
  dismissedChoices: ReadonlyMap<string, ReadonlySet<string>>;
  /** Ids of messages whose folded messages are shown. */
  expandedPeerMarkers: ReadonlySet<string>;
}

export const NO_TRANSCRIPT_CHANGES: TranscriptChanges = {
  dismissedChoices: new Map(),
  expandedPeerMarkers: new Set(),
};

export interface ThreadTranscript {
  /** Oldest first. */
  visibleMessages: readonly ThreadMessage[];
  /** Several bots speak, so each message shows the name of its bot. */
  showBotSenderName: boolean;
  /** By message id, the count of each emoji. */
  reactions: ReadonlyMap<string, ReadonlyMap<MessageReaction, number>>;
  /** By message id, the bots whose creation the message mentions. */
  mentions: ReadonlyMap<string, readonly BlockOfKind<'child_bot'>[]>;
  /** By the id of its first message, the line that represents an exchange between bots. */
  exchanges: ReadonlyMap<string, PeerExchangeLine>;
  /** By the id of a message in such an exchange, the id of the first one. */
  lineOf: ReadonlyMap<string, string>;
  /** By the id of a message that is shown as part of another one, the id of that one. */
  foldedInto: ReadonlyMap<string, string>;
  /** The newest message, even if it is part of an exchange between bots. */
  latestArrival: ThreadMessage | undefined;
}

export function threadTranscript(
  messages: ThreadMessage[],
  isGroup: boolean,
  { dismissedChoices, expandedPeerMarkers }: TranscriptChanges = NO_TRANSCRIPT_CHANGES,
): ThreadTranscript {
  const fold = foldPeerReplies(messages, { includePeerReceipts: true });
  const presented = expandPeerReplies(fold, expandedPeerMarkers)
    .map((message) => withDismissals(message, dismissedChoices.get(message.id)))
    .filter(({ blocks }) => hasVisibleMessagePresentation(blocks));
  const { visibleMessages: unmerged, mentions, foldedInto } = projectBotMentions(presented);
  const { visibleMessages: unfolded, reactions } = projectMessageReactions(unmerged);
  const { lines, lineOf } = peerExchangeLines({ ...fold, messages: [...unfolded] });
  return {
    visibleMessages: unfolded.filter(({ id }) => (lineOf.get(id) ?? id) === id),
    showBotSenderName: shouldShowBotSenderName({
      isGroup,
      speakerBotIds: messages.flatMap(({ role, botId }) => (role === 'bot' ? [botId] : [])),
    }),
    reactions,
    mentions,
    exchanges: lines,
    lineOf,
    foldedInto,
    latestArrival: latestArrivalMessage(unfolded, fold.markerOf),
  };
}

function withDismissals(message: ThreadMessage, questions: ReadonlySet<string> | undefined) {
  if (!questions) return message;
  const blocks = applyLocalChoiceDismissals(message.blocks, questions);
  return blocks === message.blocks ? message : { ...message, blocks };
}
