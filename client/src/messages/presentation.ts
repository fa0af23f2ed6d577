import type { GroupMember } from '@wemblix/schema/bots';
import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';
import { isSecretAskBlock } from '../approvals/askBlocks';
import { botActivityColor } from '../avatars/personaColors';
import { blockText, isToolActivityBlock } from './messageText';
import { THREAD_COLUMN_GUTTER } from './threadMetrics';

type Blocks = readonly MessageBlock[];
type BlockKind = MessageBlock['kind'];

const hasBlock = (blocks: Blocks, ...kinds: BlockKind[]) =>
  blocks.some(({ kind }) => kinds.includes(kind));

/** The answer of a choice that the user closed without choosing. */
export const DISMISSED_CHOICE_ANSWER_ID = '_dismissed';

const isBlankText = (block: MessageBlock) =>
  (block.kind === 'text' || block.kind === 'progress') && !blockText({ blocks: [block] }).trim();

/** Is there anything in the message for its reader? */
export const hasVisibleMessagePresentation = (blocks: Blocks): boolean =>
  blocks.some(
    (block) =>
      !isToolActivityBlock(block) &&
      !isBlankText(block) &&
      block.kind !== 'import_setup' &&
      !(block.kind === 'choice' && block.answerId === DISMISSED_CHOICE_ANSWER_ID),
  );

/** Does the message only tell of another one? It then is a line in the middle of the column. */
export const isCenteredAgentEvent = (blocks: Blocks): boolean =>
  hasBlock(blocks, 'handoff', 'bot_message_sent', 'bot_message_received', 'channel_message');

/** Is there something to press in the message? Two quick taps are then no reaction to it. */
export const messageHasInlineControls = (blocks: Blocks): boolean =>
  hasBlock(blocks, 'ask', 'app_connect', 'mcp_approval');

/** Closes the choices that the user closed on this device. The very same blocks if there are none. */
export function applyLocalChoiceDismissals(
  blocks: MessageBlock[],
  questions: ReadonlySet<string>,
): MessageBlock[] {
  const isClosed = (block: MessageBlock) =>
    block.kind === 'choice' && !block.answerId && questions.has(block.question);
  if (!blocks.some(isClosed)) return blocks;
  return blocks.map((block) =>
    isClosed(block) ? ({ ...block, answerId: DISMISSED_CHOICE_ANSWER_ID } as MessageBlock) : block,
  );
}

type Choice = BlockOfKind<'choice'>;

/** Once a choice is made, only what was chosen is left of it. */
export const choiceCardOptions = ({
  answerId,
  options,
}: Pick<Choice, 'answerId' | 'options'>): Choice['options'] =>
  answerId ? options.filter(({ id }) => id === answerId) : options;

/** The first question of a new bot: it comes in English, and the app has it in every language. */
export const isEnglishFirstUseChoice = ({ question }: Pick<Choice, 'question'>): boolean =>
  question === 'What do you want me on first?';

/**
 * The widths of a message: those of its column, without which the content decides, and that of the
 * surface that takes its touches.
 */
export function messageRowLayout(blocks: Blocks, columnWidth: number) {
  const isSecret = blocks.some(isSecretAskBlock);
  const isWide = isSecret || isCenteredAgentEvent(blocks);
  const hasConnections = hasBlock(blocks, 'app_connect', 'mcp_approval');

  const inner = columnWidth - 2 * THREAD_COLUMN_GUTTER;
  return {
    width: isWide ? '100%' : hasConnections ? '90%' : undefined,
    maxWidth: isWide ? '100%' : '90%',
    menuFullWidth: isSecret || hasConnections,
    menuMaxWidth: isWide ? inner : inner * 0.9,
  } as const;
}

/** The colour of a bot's name above what it says: that of its avatar. */
export function speakerColorFor(
  bots: readonly { id: string; color: string }[],
  members: readonly Pick<GroupMember, 'botId' | 'color'>[] | undefined,
  botId: string | undefined,
): string | undefined {
  if (!botId) return undefined;
  const speaker =
    bots.find(({ id }) => id === botId) ?? members?.find((member) => member.botId === botId);
  return botActivityColor(botId, speaker?.color);
}
