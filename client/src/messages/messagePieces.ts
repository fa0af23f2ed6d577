import {
  type BlockOfKind,
  type MessageBlock,
  senderBlockKey,
  type ThreadMessage,
} from '@wemblix/schema/thread';
import { type BlockAt, type BlockPlace, type CardBlock, isBlockAt } from './blockKinds';
import { DISMISSED_CHOICE_ANSWER_ID } from './choices';
import { blockText, isToolActivityBlock } from './messageText';

// A message is a list of blocks. Pages and delegated work always have a card of their own. Among
// the blocks between two such cards, the most important kind decides what is rendered: a question,
// for example, replaces the text beside it.

/** Work that a bot delegated: to a sub-agent, to a bot that it created, or to a cloud agent. */
export const isSpecialMessageBlock = (
  block: MessageBlock,
): block is BlockOfKind<'subagent' | 'child_bot' | 'cloud_agent'> =>
  isBlockAt(block, 'apart') && block.kind !== 'page';

/** Whether the message renders anything. */
export const hasVisibleMessagePresentation = (blocks: readonly MessageBlock[]): boolean =>
  blocks.some((block) => {
    if (isBlockAt(block, 'elsewhere', 'nowhere') || isToolActivityBlock(block)) return false;
    if (isBlockAt(block, 'text')) return blockText({ blocks: [block] }).trim() !== '';
    return !(block.kind === 'choice' && block.answerId === DISMISSED_CHOICE_ANSWER_ID);
  });

/** Whether the block reports a change of the bot's own settings that can be undone. */
export const isUndoableChange = (block: MessageBlock): boolean =>
  block.kind === 'ask' && Boolean(block.instructionUpdate?.undoVersionId || block.settingsUpdate);

/** Joins the blocks that are rendered as one text into a segment; empty if there are none. */
export function messagePresentationSegments(blocks: readonly MessageBlock[]) {
  const content = blocks.filter(
    (block) => !isBlockAt(block, 'card', 'connection', 'elsewhere') && !isToolActivityBlock(block),
  );
  return content.length ? [{ kind: 'content' as const, blocks: content }] : [];
}

export type AttachmentBlock = BlockAt<'attachments'>;

/**
 * A part of a message that is rendered by itself. `at` is the index of its first block, and a
 * stable key while the message grows.
 */
export type MessagePiece =
  | { kind: 'card'; at: number; block: CardBlock }
  | { kind: 'text'; at: number; text: string }
  | { kind: 'attachments'; at: number; caption: string; attachments: AttachmentBlock[] };

interface PlacedBlock<Block = MessageBlock> {
  at: number;
  block: Block;
}
const placedAt = <Place extends BlockPlace>(run: readonly PlacedBlock[], place: Place) =>
  run.filter((placed): placed is PlacedBlock<BlockAt<Place>> => isBlockAt(placed.block, place));

/** The parts of a message, from top to bottom. */
export function messagePieces(
  blocks: readonly MessageBlock[],
  { canAnswer = false } = {},
): MessagePiece[] {
  const pieces: MessagePiece[] = [];
  let run: PlacedBlock[] = [];
  const endRun = () => {
    pieces.push(...piecesOfRun(run, canAnswer));
    run = [];
  };
  blocks.forEach((block, at) => {
    if (!isBlockAt(block, 'apart')) {
      run.push({ at, block });
      return;
    }
    endRun();
    pieces.push(card({ at, block }));
  });
  endRun();
  return pieces;
}

/** Android opens a link that is a whole text only if that text isn't nested in another one. */
const LONE_LINK = /^(?:\w+:\/\/\S+|\[[^\]]*\]\(\S*\))$/;

/** The text of a message with a single paragraph. Texts of users count as one paragraph. */
export function singleParagraph({
  role,
  blocks,
}: Pick<ThreadMessage, 'role' | 'blocks'>): string | undefined {
  const [piece, ...more] = messagePieces(blocks);
  if (piece?.kind !== 'text' || more.length > 0) return undefined;
  const text = piece.text.trim();
  if (LONE_LINK.test(text)) return undefined;
  return role === 'user' || !text.includes('\n') ? text : undefined;
}

/** Whether the message consists only of text from blocked senders. */
export function isFromBlockedSender(
  { blocks }: Pick<ThreadMessage, 'blocks'>,
  blockedKeys: ReadonlySet<string>,
): boolean {
  if (!blockedKeys.size || !blocks.some(({ kind }) => kind === 'channel_message')) return false;
  return messagePieces(blocks).every(
    (piece) =>
      piece.kind === 'card' &&
      piece.block.kind === 'channel_message' &&
      blockedKeys.has(senderBlockKey(piece.block.provider, piece.block.fromAddress)),
  );
}

const card = (placed: PlacedBlock<CardBlock>): MessagePiece => ({ kind: 'card', ...placed });

function piecesOfRun(run: readonly PlacedBlock[], canAnswer: boolean): MessagePiece[] {
  const connections = [
    ...placedAt(run, 'connection').map(card),
    ...placedAt(run, 'approval').map(card),
  ];

  const questions = placedAt(run, 'question');
  const change = questions.find(({ block }) => isUndoableChange(block));
  if (change) return [card(change)];

  const asks = waitingFirst(questions, canAnswer);
  const question = asks.find(({ block }) => !block.imageRequest && !block.actions?.length);
  if (question) return [card(question), ...connections];

  const events = placedAt(run, 'event');
  const [event] = [
    ...events.filter(({ block }) => block.kind === 'handoff'),
    ...events.filter(({ block }) => block.kind !== 'channel_message'),
    ...events,
  ];
  if (event) return [card(event)];

  if (connections.length === run.length) return connections;
  if (asks[0]) return [card(asks[0]), ...connections];

  const cards = placedAt(run, 'card');
  const said = attachmentsOf(run) ?? [
    ...textOf(run),
    ...cards.filter(({ block }) => block.kind === 'choice').map(card),
    ...cards.filter(({ block }) => block.kind !== 'choice').map(card),
  ];
  return [...said, ...connections];
}

/** A message can contain answered and open questions: then only the open ones are shown. */
function waitingFirst(asks: PlacedBlock<BlockOfKind<'ask'>>[], canAnswer: boolean) {
  const waiting = asks.filter(({ block }) => block.status !== 'answered');
  return canAnswer && waiting.length ? waiting : asks;
}

function attachmentsOf(run: readonly PlacedBlock[]): MessagePiece[] | undefined {
  const attachments = placedAt(run, 'attachments').map(({ block }) => block);
  if (!attachments.length) return undefined;
  const blocks = run.map(({ block }) => block);
  const caption = textInBlocks(blocks.filter(({ kind }) => kind === 'text'));
  return [{ kind: 'attachments', at: run[0]!.at, caption, attachments }];
}

const textOf = (run: readonly PlacedBlock[]): MessagePiece[] =>
  messagePresentationSegments(run.map(({ block }) => block))
    .map(
      (segment): MessagePiece => ({
        kind: 'text',
        at: run[0]!.at,
        text: textInBlocks(segment.blocks),
      }),
    )
    .filter((piece) => piece.kind === 'text' && piece.text.trim());

/** An empty line between blocks keeps a question after a list out of the last item. */
const textInBlocks = (blocks: readonly MessageBlock[]): string =>
  blocks
    .map((block) => blockText({ blocks: [block] }))
    .filter(Boolean)
    .join('\n\n');
