import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { joinBlockTexts } from './blockTexts';

type WithBlocks = Pick<ThreadMessage, 'blocks'>;

/** The text that a user can select in a message: only what its sender said. */
export const selectableMobileMessageText = ({ blocks }: WithBlocks): string =>
  joinBlockTexts(blocks, 'copied');

export const copyableMobileMessageText = (message: WithBlocks): string =>
  selectableMobileMessageText(message).trim();

/** The text of a message, with a line for each block that has one. */
export const blockText = ({ blocks }: WithBlocks): string => joinBlockTexts(blocks, 'plain');

/** Whether the block reports activity of the bot, as opposed to what it says. */
export const isToolActivityBlock = (block: MessageBlock): boolean =>
  block.kind === 'steps' || (block.kind === 'progress' && block.activity === true);

/** Whether the block is an import that was undone, or that has nothing left to set up. */
export const isRetiredImportSetup = (block: MessageBlock): boolean =>
  block.kind === 'import_setup' && (block.undone === true || !block.items.length);
