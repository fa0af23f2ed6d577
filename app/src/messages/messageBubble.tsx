/*
 * Splits the blocks of a message into pieces and renders each one as a text card, an attachments
 * bubble or a card chosen by the kind of its block. The blocks first pass through a step for the
 * names of created bots, then through `messagePieces`. The sender is worked out once per message
 * and reaches text and attachment pieces, while cards get their block instead. Around the pieces
 * sit two wrappers that pass data down by context: the long press handler, and the names that
 * texts should turn into links.
 */
import { userMentionTargets, withBlockMentions } from '@wemblix/client/markdown';
import {
  type CardBlock,
  type MessagePiece,
  messagePieces,
  speakerColorFor,
} from '@wemblix/client/messages';
import type { BlockOfKind, MessageRole } from '@wemblix/schema/thread';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { useMobileTokens } from '../appearance/theme';
import { MarkdownLongPressContext, UserMentionsContext } from '../markdown/markdownContexts';
import { AttachmentsBubble } from './attachmentsBubble';
import { AppConnectCard } from './cards/appConnectCard';
import { AskCard } from './cards/askCard';
import { ChoiceCard } from './cards/choiceCard';
import { ComputerCard } from './cards/computerCard';
import { McpApprovalCard } from './cards/mcpApprovalCard';
import { SpecialMessageCard } from './cards/specialMessageCard';
import { AgentEventLabel, ChannelMessageLine, PeerReceipt } from './eventLines';
import { MessageMentions } from './mentions';
import { botOf, type MessageCard, type MessageProps, type MessageThread } from './messageProps';
import { MessageTextCard, type Sender } from './messageTextCard';
import { PageMessageCard } from './pageMessageCard';

/** Components for the blocks that are rendered as a card or line. */
const cards: { [Kind in CardBlock['kind']]: MessageCard<Kind> } = {
  ask: AskCard,
  choice: ChoiceCard,
  computer: ComputerCard,
  app_connect: AppConnectCard,
  mcp_approval: McpApprovalCard,
  subagent: SpecialMessageCard,
  child_bot: SpecialMessageCard,
  cloud_agent: SpecialMessageCard,
  handoff: AgentEventLabel,
  bot_message_sent: PeerReceipt,
  bot_message_received: PeerReceipt,
  channel_message: ChannelMessageLine,
  page: PageMessageCard,
};

interface MessageBubbleProps extends MessageProps {
  /** Bots created in this message. Their names are rendered as links. */
  mentions?: readonly BlockOfKind<'child_bot'>[];
}

/** The content of a message. */
export function MessageBubble(given: MessageBubbleProps) {
  // `mentions` is taken out of the props here, so it isn't spread into the pieces. Only
  // `KnownNames` gets it.
  const { mentions = NO_MENTIONS, ...props } = given;
  const { message, thread, canAnswer, actionProps } = given;
  const named = mentions.map(({ botId, name }) => ({ id: botId, name }));
  // Without created bots, the original array goes on unchanged.
  const blocks = named.length ? withBlockMentions(message.blocks, named) : message.blocks;
  const sender = senderOf(message.role, message.botId, thread);
  // Only an explicit false turns answering off: undefined (not loaded) and "unconfirmed" both
  // count as answerable. The key joins kind and position, so a text piece at 0 gets "text 0".
  const rendered = messagePieces(blocks, { canAnswer: canAnswer !== false }).map((piece) => (
    <Piece key={`${piece.kind} ${piece.at}`} {...props} piece={piece} sender={sender} />
  ));
  // The column with its gap is only needed for two or more pieces; a single piece is rendered
  // without a wrapping view.
  return (
    <MarkdownLongPressContext value={actionProps.onLongPress}>
      <KnownNames {...props} mentions={mentions}>
        {rendered.length > 1 ? (
          <View style={[styles.column, message.role === 'user' && styles.own]}>{rendered}</View>
        ) : (
          rendered
        )}
      </KnownNames>
    </MarkdownLongPressContext>
  );
}

/**
 * One shared constant, so that a missing list is the same array on every render.
 */
const NO_MENTIONS: readonly BlockOfKind<'child_bot'>[] = [];

function senderOf(
  role: MessageRole,
  botId: string | undefined,
  thread: MessageThread,
): Sender | undefined {
  // Undefined means that no name is shown: for user messages, and in threads that don't ask for
  // bot names.
  if (!thread.showBotSenderName || role === 'user') return undefined;
  const { bots, members, botName } = thread;
  return {
    name: botOf(thread, botId)?.name ?? botName,
    color: speakerColorFor(bots, members, botId),
  };
}

interface PieceProps extends MessageProps {
  piece: MessagePiece;
  sender?: Sender;
}

function Piece({ piece, sender, ...props }: PieceProps) {
  switch (piece.kind) {
    case 'text':
      return <MessageTextCard {...props} text={piece.text} sender={sender} />;
    case 'attachments':
      return (
        <AttachmentsBubble
          {...props}
          caption={piece.caption}
          attachments={piece.attachments}
          sender={sender}
        />
      );
    case 'card': {
      const { block } = piece;
      // TypeScript can't link the kind of this block to the component looked up by it, hence the
      // cast. The mapped type of `cards` backs it: each kind must have an entry that accepts
      // blocks of that kind.
      const Card = cards[block.kind] as MessageCard<typeof block.kind>;
      return <Card {...props} block={block} />;
    }
  }
}

type KnownNamesProps = MessageProps & {
  mentions: readonly BlockOfKind<'child_bot'>[];
  children: ReactNode;
};

/** Renders mentions in the texts of a message as links. */
function KnownNames({ message, thread, actions, mentions, children }: KnownNamesProps) {
  const tokens = useMobileTokens();
  // Messages of users link the members of the group and ignore `mentions`; other messages link
  // only the bots created in them.
  if (message.role === 'user' && thread.members?.length) {
    const targets = userMentionTargets(thread.members);
    return (
      <UserMentionsContext value={{ targets, onOpenBot: actions.openBot }}>
        {children}
      </UserMentionsContext>
    );
  }
  if (!mentions.length) return children;
  return (
    <MessageMentions
      mentions={mentions}
      colorOf={(botId) => botOf(thread, botId)?.color}
      avatarSetOf={(botId) => botOf(thread, botId)?.avatarSet}
      tokens={tokens}
      onOpenBot={actions.openBot}
    >
      {children}
    </MessageMentions>
  );
}

const styles = StyleSheet.create({
  column: { width: '100%', alignItems: 'flex-start', gap: 8 },
  own: { alignItems: 'flex-end' },
});
