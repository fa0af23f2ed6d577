import {
  type BlockOfKind,
  type MessageBlock,
  senderBlockKey,
  type ThreadMessage,
} from '@wemblix/schema/thread';
import { type BlockAt, type BlockPlace, type CardBlock, isBlockAt } from './blockKinds';
import { DISMISSED_CHOICE_ANSWER_ID } from './choices';
import { blockText, isToolActivityBlock } from './messageText';

// A message is a list of blocks. Pages and work that a bot handed on stand by themselves, wherever
// they are in it. Of the blocks between them, one decides what is drawn: a question, for one, is
// drawn without the text beside it.

/** Work that a bot handed on: to a helper, to a bot that it made, or to a coding agent. */
export const isSpecialMessageBlock = (
  block: MessageBlock,
): block is BlockOfKind<'subagent' | 'child_bot' | 'cloud_agent'> =>
  isBlockAt(block, 'apart') && block.kind !== 'page';

/** Is there anything in the message for its reader? */
export const hasVisibleMessagePresentation = (blocks: readonly MessageBlock[]): boolean =>
  blocks.some((block) => {
    if (isBlockAt(block, 'elsewhere', 'nowhere') || isToolActivityBlock(block)) return false;
    if (isBlockAt(block, 'text')) return blockText({ blocks: [block] }).trim() !== '';
    return !(block.kind === 'choice' && block.answerId === DISMISSED_CHOICE_ANSWER_ID);
  });

/** Did a bot change itself, in a way that can be undone? */
export const isUndoableChange = (block: MessageBlock): boolean =>
  block.kind === 'ask' && Boolean(block.instructionUpdate?.undoVersionId || block.settingsUpdate);

/** The blocks that are read as one text, as a single segment; none where there is no such block. */
export function messagePresentationSegments(blocks: readonly MessageBlock[]) {
  const content = blocks.filter(
    (block) => !isBlockAt(block, 'card', 'connection', 'elsewhere') && !isToolActivityBlock(block),
  );
  return content.length ? [{ kind: 'content' as const, blocks: content }] : [];
}

export type AttachmentBlock = BlockAt<'attachments'>;

/**
 * What is drawn by itself. `at` is the place of its first block in the message: that stays the same
 * while the message grows.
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

/** What a message shows, from top to bottom. */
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

/** Android opens a link that is a whole text only if that text is not part of something larger. */
const LONE_LINK = /^(?:\w+:\/\/\S+|\[[^\]]*\]\(\S*\))$/;

/** The text of a message that says no more than one paragraph. What users write is one, however long. */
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

/** Is nothing in the message but what somebody wrote who is blocked? */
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

/** A message can ask again after an answer: then only what still waits is of interest. */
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

/** Each block begins anew: a question behind a list is no part of its last item. */
const textInBlocks = (blocks: readonly MessageBlock[]): string =>
  blocks
    .map((block) => blockText({ blocks: [block] }))
    .filter(Boolean)
    .join('\n\n');
