import type { ArtifactTarget } from '@wemblix/client/artifacts';
import type { GroupMember } from '@wemblix/schema/bots';
import type { ProcedureInput } from '@wemblix/schema/contract';
import type {
  BlockOfKind,
  MessageBlock,
  MessageReaction,
  ThreadMessage,
} from '@wemblix/schema/thread';
import type { ComponentType } from 'react';
import type {
  AccessibilityActionEvent,
  AccessibilityActionInfo,
  AccessibilityRole,
} from 'react-native';

import type { LongPress } from '../markdown/markdownContexts';
import type { UserBubble } from './userBubble';

/** The answer to a question, without the ids that identify the question. */
export type MessageAnswer = Omit<
  ProcedureInput<'threads/answer'>,
  'botId' | 'groupId' | 'runId' | 'messageId'
>;

interface PreviewedImage {
  artifactId: string;
  name: string;
  mimeType: string;
}

/**
 * Callbacks of the screen for its messages. Pass the same object on every render: a new one
 * rerenders all rows.
 */
export interface ThreadRowActions {
  reply(message: ThreadMessage): void;
  quote(message: ThreadMessage): void;
  /** Opens a sheet in which parts of the text can be selected. */
  select(text: string): void;
  /** Undefined without a voice. */
  speak?(message: ThreadMessage): void;
  /** Resolves to false if the reaction could not be sent. The error has been shown then. */
  react(message: ThreadMessage, emoji: MessageReaction): Promise<boolean>;
  markUnread(message: ThreadMessage): void;
  /** Rejects with the error of the request. */
  answer(message: ThreadMessage, answer: MessageAnswer): Promise<void>;
  /** Fetches the current message; resolves to undefined after an error. */
  reload(message: ThreadMessage): Promise<ThreadMessage | undefined>;
  openBot(botId: string, name: string): void;
  openComputer(botId: string, name: string): void;
  previewFile(artifactId: string): void;
  previewImage(image: PreviewedImage): void;
  openPeerChat(peer: { peerBotId: string; peerBotName: string }): void;
  /** Scrolls to the message. */
  jump(messageId: string): void;
  dismissChoice(messageId: string, question: string): void;
  /**
   * Expands or collapses a card by `toggle`. `measure` reports the top of the card's header and the
   * bottom of the card in the window.
   */
  helperToggle(
    measure: (report: (top: number, bottom: number) => void) => void,
    toggle: () => void,
    opens: boolean,
  ): void;
  layout(messageId: string, y: number, index: number): void;
}

/** The properties of a bot that messages display. */
export interface KnownBot {
  id: string;
  name: string;
  color: string;
  avatarSet?: string | null;
}

/** Data shared by all messages of a conversation. */
export interface MessageThread {
  /** A conversation belongs either to a bot or to a group. */
  botId?: string;
  groupId?: string;
  /** Space of the conversation; null for the server's default. */
  spaceId?: string | null;
  /** Name of the conversation's bot. In a group, the fallback name for deleted bots. */
  botName: string;
  bots: readonly KnownBot[];
  /** Only in groups. */
  members?: readonly GroupMember[];
  showBotSenderName?: boolean;
  /** Disables answers and reactions. */
  readOnly?: boolean;
  /** During a call, nothing else is read aloud. */
  onCall?: boolean;
  userBubble?: UserBubble;
  /** A screen reader is active: short messages become a single element. */
  isHeard?: boolean;
  /** Width of the message column, including its padding. */
  columnWidth: number;
}

/**
 * Long press and accessibility actions of a message. Pass them to every pressable in it, so that
 * its menu opens from there, too.
 */
export interface MessageActionProps {
  accessibilityRole?: AccessibilityRole;
  onLongPress: LongPress;
  accessibilityActions: readonly AccessibilityActionInfo[];
  onAccessibilityAction(event: AccessibilityActionEvent): void;
}

/** Common props of all components that render a part of a message. */
export interface MessageProps {
  message: ThreadMessage;
  thread: MessageThread;
  actions: ThreadRowActions;
  /**
   * Whether the question is unanswered; undefined until loaded. "unconfirmed" if it is, according to
   * the inbox: its buttons are disabled until loaded, but don't move the messages by appearing late.
   */
  canAnswer?: boolean | 'unconfirmed';
  canDismiss?: boolean;
  /** The run waits for an answer, possibly from someone else than this user. */
  isAwaited?: boolean;
  /** The messages between bots that this one summarizes. */
  peerExchange?: { peerBotName: string; count: number };
  actionProps: MessageActionProps;
  /** The row handles touches on text, since a double tap has a meaning. */
  doubleTapSurface?: boolean;
}

export type CardProps<Kind extends MessageBlock['kind']> = MessageProps & {
  block: BlockOfKind<Kind>;
};
export type MessageCard<Kind extends MessageBlock['kind']> = ComponentType<CardProps<Kind>>;

export const botOf = ({ bots, members }: MessageThread, botId: string | undefined) =>
  bots.find(({ id }) => id === botId) ?? members?.find((member) => member.botId === botId);

/** The conversation that the message's files belong to. */
export const threadTargetOf = ({ groupId, botId = '' }: MessageThread): ArtifactTarget =>
  groupId ? { groupId } : { botId };
