import type { PendingAttachment } from '@wemblix/client/attachments';
import type { ComposerSendPlan, PromptMention } from '@wemblix/client/composer';

export interface UnsentSendPayload {
  /** The conversation in which it was written: id of its group, or else of its bot. */
  originThreadKey: string;
  displayText: string;
  /** Mentions in the text. Missing in messages of earlier versions. */
  mentions?: readonly PromptMention[];
  /** One-line preview of the message that this one replies to. */
  replyPreview: string | null;
  /** The bot of the conversation in which it was written. */
  initialBotTarget?: string;
  /** The recipient is either a bot or a group. */
  botTarget?: string;
  groupTarget?: string;
  /** It was sent to a mentioned group instead of the conversation in which it was written. */
  reroutedToGroup: boolean;
  plan: ComposerSendPlan;
  attachments: readonly PendingAttachment[];
  replyTargetId?: string;
  replyQuote: string | null;
  /** It responds to a page written by a bot. */
  fromPage?: true;
}

/** The session that messages are sent with. */
export interface OutboxScope {
  apiBase: string;
  userId: string;
  /** Name of the session's files, which stays the same when its token is rotated. */
  cacheSession: string;
  generation: number;
}

/**
 * "queued": waiting for its turn. "pending": being sent, or accepted but not visible in the
 * conversation yet. "failed": the user can retry it. "refused": a retry would fail again, so the
 * user can only edit or delete it.
 */
export type SendState = 'queued' | 'pending' | 'failed' | 'refused';

/** A message from when it is sent until its conversation shows it. Immutable. */
export interface UnsentSend extends Readonly<OutboxScope> {
  readonly payload: Readonly<UnsentSendPayload>;
  /** Lets the server detect a repeated request. */
  readonly clientNonce: string;
  /** The space of its conversation, which may not be the selected one. Null if it is unknown. */
  readonly spaceId: string | null;
  /** Server ids of the uploaded attachments, by local id. */
  readonly artifactIds: ReadonlyMap<string, string>;
  readonly state: SendState;
  /**
   * `seq` of the user's latest message when the first attempt started. A later message with the
   * same text, received before the response, is this one.
   */
  readonly shownBefore?: number;
  /** `seq` of the message in its conversation. */
  readonly acceptedSeq?: number;
  /** Localized error, and the original text of the server. */
  readonly error?: string;
  readonly errorTemplate?: string;
  /** The model doesn't support images: the user has to confirm that they are sent as files. */
  readonly imageConfirmation?: boolean;
  readonly imageHandling?: 'confirm' | 'file';
}
