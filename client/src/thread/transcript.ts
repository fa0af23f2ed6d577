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

/** What the user has done to a conversation on this screen; nobody else hears of it. */
export interface TranscriptChanges {
  /** By message, the questions of the choices that were closed. */
  dismissedChoices: ReadonlyMap<string, ReadonlySet<string>>;
  /** Messages whose folded ones are shown. */
  expandedPeerMarkers: ReadonlySet<string>;
}

export const NO_TRANSCRIPT_CHANGES: TranscriptChanges = {
  dismissedChoices: new Map(),
  expandedPeerMarkers: new Set(),
};

/** What a conversation shows of its messages. */
export interface ThreadTranscript {
  /** Oldest first. */
  visibleMessages: readonly ThreadMessage[];
  /** More than one bot speaks, so each says its name. */
  showBotSenderName: boolean;
  /** By message, how often each emoji was given. */
  reactions: ReadonlyMap<string, ReadonlyMap<MessageReaction, number>>;
  /** By message, the bots whose creation it tells. */
  mentions: ReadonlyMap<string, readonly BlockOfKind<'child_bot'>[]>;
  /** By the first message of a talk between bots, the line that stands for all of it. */
  exchanges: ReadonlyMap<string, PeerExchangeLine>;
  /** From a message that another one tells along, to that one. */
  foldedInto: ReadonlyMap<string, string>;
  /** What came last, be it a further message of a talk between bots. */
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
  const { visibleMessages: told, mentions, foldedInto } = projectBotMentions(presented);
  const { visibleMessages: unfolded, reactions } = projectMessageReactions(told);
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
    foldedInto,
    latestArrival: latestArrivalMessage(unfolded, fold.markerOf),
  };
}

function withDismissals(message: ThreadMessage, questions: ReadonlySet<string> | undefined) {
  if (!questions) return message;
  const blocks = applyLocalChoiceDismissals(message.blocks, questions);
  return blocks === message.blocks ? message : { ...message, blocks };
}
