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
import type { AccessibilityActionEvent, AccessibilityActionInfo } from 'react-native';

import type { LongPress } from '../markdown/markdownContexts';
import type { UserBubble } from './userBubble';

/** What an answer to a question carries beside the question itself. */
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
 * What messages ask of the screen that they are in. Give the rows one object for the life of the
 * screen: a new one draws them all again.
 */
export interface ThreadRowActions {
  reply(message: ThreadMessage): void;
  quote(message: ThreadMessage): void;
  /** Shows a text of which the user can select a part. */
  select(text: string): void;
  /** Missing where there is no voice. */
  speak?(message: ThreadMessage): void;
  /** False when the reaction was not sent, which the user then already knows. */
  react(message: ThreadMessage, emoji: MessageReaction): Promise<boolean>;
  markUnread(message: ThreadMessage): void;
  /** Fails with the error of the request. */
  answer(message: ThreadMessage, answer: MessageAnswer): Promise<void>;
  /** The message as the server has it now; undefined when it can't be told. */
  reload(message: ThreadMessage): Promise<ThreadMessage | undefined>;
  openBot(botId: string, name: string): void;
  openComputer(botId: string, name: string): void;
  previewFile(artifactId: string): void;
  previewImage(image: PreviewedImage): void;
  openPeerChat(peer: { peerBotId: string; peerBotName: string }): void;
  /** Shows the message with this id. */
  jump(messageId: string): void;
  dismissChoice(messageId: string, question: string): void;
  /**
   * A card is about to open or close: `toggle` does it. `measure` tells where in the window the
   * card's header begins and the card ends.
   */
  helperToggle(
    measure: (report: (top: number, bottom: number) => void) => void,
    toggle: () => void,
    opens: boolean,
  ): void;
  layout(messageId: string, y: number, index: number): void;
}

/** A bot as far as messages show it. */
export interface KnownBot {
  id: string;
  name: string;
  color: string;
  avatarSet?: string | null;
}

/** What the messages of a conversation have in common. */
export interface MessageThread {
  /** The conversation is that of this bot, or of this group. */
  botId?: string;
  groupId?: string;
  /** The space in which it lies; null for the server's own choice. */
  spaceId?: string | null;
  /** The name of the conversation's bot. In a group, what a bot that is gone is called. */
  botName: string;
  bots: readonly KnownBot[];
  /** Of a group. */
  members?: readonly GroupMember[];
  showBotSenderName?: boolean;
  /** Nothing can be answered, or added. */
  readOnly?: boolean;
  /** The user is talking to a bot, so nothing else is read aloud. */
  onCall?: boolean;
  userBubble?: UserBubble;
  /** Somebody listens to it, and has each message read out as a whole. */
  isHeard?: boolean;
  /** The width of the column of messages, with its gutters. */
  columnWidth: number;
}

/**
 * What a message does with touches. Everything in it that can be pressed takes these properties too,
 * so that its menu opens wherever the finger is, and for screen readers.
 */
export interface MessageActionProps {
  onLongPress: LongPress;
  accessibilityActions: readonly AccessibilityActionInfo[];
  onAccessibilityAction(event: AccessibilityActionEvent): void;
}

/** What is drawn of a message gets all of these. */
export interface MessageProps {
  message: ThreadMessage;
  thread: MessageThread;
  actions: ThreadRowActions;
  /** Whether its question waits for an answer; nobody knows before the server has told. */
  canAnswer?: boolean;
  canDismiss?: boolean;
  /** Its question can be answered yet, by whomever the bot asks: the run behind it goes on. */
  isAwaited?: boolean;
  /** The messages between bots that a receipt stands for. */
  peerExchange?: { peerBotName: string; count: number };
  actionProps: MessageActionProps;
  /** The row itself takes the touches on text, since two taps mean something. */
  doubleTapSurface?: boolean;
}

export type CardProps<Kind extends MessageBlock['kind']> = MessageProps & {
  block: BlockOfKind<Kind>;
};
export type MessageCard<Kind extends MessageBlock['kind']> = ComponentType<CardProps<Kind>>;

export const botOf = ({ bots, members }: MessageThread, botId: string | undefined) =>
  bots.find(({ id }) => id === botId) ?? members?.find((member) => member.botId === botId);

/** The chat that its files belong to. */
export const threadTargetOf = ({ groupId, botId = '' }: MessageThread): ArtifactTarget =>
  groupId ? { groupId } : { botId };
