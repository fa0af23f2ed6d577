import {
  type BlockOfKind,
  type MessageBlock,
  senderBlockKey,
  type ThreadMessage,
} from '@wemblix/schema/thread';
import { blockText, isToolActivityBlock } from './messageText';

// A message is a list of blocks. Pages and work that a bot handed on stand by themselves, wherever
// they are in it. Of the blocks between them, one decides what is drawn: a question, for one, is
// drawn without the text beside it.

/** Work that a bot handed on: to a helper, to a bot that it made, or to a coding agent. */
export const isSpecialMessageBlock = (
  block: MessageBlock,
): block is BlockOfKind<'subagent' | 'child_bot' | 'cloud_agent'> =>
  block.kind === 'subagent' || block.kind === 'child_bot' || block.kind === 'cloud_agent';

const isOwnCardBlock = (block: MessageBlock) =>
  block.kind === 'page' || isSpecialMessageBlock(block);

/** Did a bot change itself, in a way that can be undone? */
export const isUndoableChange = (block: MessageBlock): boolean =>
  block.kind === 'ask' && Boolean(block.instructionUpdate?.undoVersionId || block.settingsUpdate);

/** The blocks that are read as one text, as a single segment; none where there is no such block. */
export function messagePresentationSegments(blocks: readonly MessageBlock[]) {
  const apart = ['app_connect', 'choice', 'computer', 'import_setup'];
  const content = blocks.filter(
    (block) => !apart.includes(block.kind) && !isToolActivityBlock(block),
  );
  return content.length ? [{ kind: 'content' as const, blocks: content }] : [];
}

export type AttachmentBlock = BlockOfKind<'image' | 'file'>;

/**
 * What is drawn by itself. `at` is the place of its first block in the message: that stays the same
 * while the message grows.
 */
export type MessagePiece =
  | { kind: 'card'; at: number; block: MessageBlock }
  | { kind: 'text'; at: number; text: string }
  | { kind: 'attachments'; at: number; caption: string; attachments: AttachmentBlock[] };

interface PlacedBlock<Block = MessageBlock> {
  at: number;
  block: Block;
}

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
    if (!isOwnCardBlock(block)) {
      run.push({ at, block });
      return;
    }
    endRun();
    pieces.push(card({ at, block }));
  });
  endRun();
  return pieces;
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

const card = (placed: PlacedBlock): MessagePiece => ({ kind: 'card', ...placed });

function piecesOfRun(run: readonly PlacedBlock[], canAnswer: boolean): MessagePiece[] {
  const ofKind = (...kinds: MessageBlock['kind'][]) =>
    run.filter(({ block }) => kinds.includes(block.kind));
  const connections = [...ofKind('app_connect'), ...ofKind('mcp_approval')].map(card);

  const change = run.find(({ block }) => isUndoableChange(block));
  if (change) return [card(change)];

  const asks = waitingFirst(ofKind('ask') as PlacedBlock<BlockOfKind<'ask'>>[], canAnswer);
  const question = asks.find(({ block }) => !block.imageRequest && !block.actions?.length);
  if (question) return [card(question), ...connections];

  const [event] = [
    ...ofKind('handoff'),
    ...ofKind('bot_message_sent', 'bot_message_received'),
    ...ofKind('channel_message'),
  ];
  if (event) return [card(event)];

  if (connections.length === run.length) return connections;
  if (asks[0]) return [card(asks[0]), ...connections];

  const said = attachmentsOf(run) ?? [
    ...textOf(run),
    ...[...ofKind('choice'), ...ofKind('computer')].map(card),
  ];
  return [...said, ...connections];
}

/** A message can ask again after an answer: then only what still waits is of interest. */
function waitingFirst(asks: PlacedBlock<BlockOfKind<'ask'>>[], canAnswer: boolean) {
  const waiting = asks.filter(({ block }) => block.status !== 'answered');
  return canAnswer && waiting.length ? waiting : asks;
}

function attachmentsOf(run: readonly PlacedBlock[]): MessagePiece[] | undefined {
  const blocks = run.map(({ block }) => block);
  const attachments = blocks.filter((block) => block.kind === 'image' || block.kind === 'file');
  if (!attachments.length) return undefined;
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
