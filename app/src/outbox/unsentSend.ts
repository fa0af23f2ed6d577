import type { PendingAttachment } from '@wemblix/client/attachments';
import type { ComposerSendPlan, PromptMention } from '@wemblix/client/composer';

/** What the user asked to send. */
export interface UnsentSendPayload {
  /** The conversation in which it was written: the id of its group, else of its bot. */
  originThreadKey: string;
  displayText: string;
  /** What that text mentions. Messages of earlier versions don't tell. */
  mentions?: readonly PromptMention[];
  /** The message that it answers, in one line. */
  replyPreview: string | null;
  /** The bot in whose conversation it was written. */
  initialBotTarget?: string;
  /** The receiver is a bot or a group. */
  botTarget?: string;
  groupTarget?: string;
  /** It went to a group that it mentions, not to the conversation in which it was written. */
  reroutedToGroup: boolean;
  plan: ComposerSendPlan;
  attachments: readonly PendingAttachment[];
  replyTargetId?: string;
  replyQuote: string | null;
  /** It answers a page that a bot wrote. */
  fromPage?: true;
}

/** Whose messages the outbox takes and delivers at the moment. */
export interface OutboxScope {
  apiBase: string;
  /** The space that every request of a message names. */
  spaceId: string | null;
  userId: string;
  /** The name of the session's files: it outlives a new token of the same person. */
  cacheSession: string;
  generation: number;
}

/**
 * "queued" waits for its turn. "pending" is on its way, or accepted and not yet to be seen in its
 * conversation. "failed" waits for the user. "refused" would be refused again: the user can take it
 * back into the composer, or delete it.
 */
export type SendState = 'queued' | 'pending' | 'failed' | 'refused';

/** A message from the moment it is sent until its conversation shows it. Each change makes a new one. */
export interface UnsentSend extends Readonly<OutboxScope> {
  readonly payload: Readonly<UnsentSendPayload>;
  /** By this the server knows a message that it has already taken. */
  readonly clientNonce: string;
  /** What the server calls the attachments that it has, by their own ids. */
  readonly artifactIds: ReadonlyMap<string, string>;
  readonly state: SendState;
  /**
   * The place of the user's newest message in the conversation when the first attempt began: one with
   * the same words that appears behind it, before the server has answered, is this one.
   */
  readonly shownBefore?: number;
  /** The place that the server gave the message in its conversation. */
  readonly acceptedSeq?: number;
  /** Why it did not go out, for the user; and as the server wrote it, which every language shares. */
  readonly error?: string;
  readonly errorTemplate?: string;
  /** The model can't see pictures: the user decides whether they go as files. */
  readonly imageConfirmation?: boolean;
  readonly imageHandling?: 'confirm' | 'file';
}
