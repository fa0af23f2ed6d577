import type { MessageBlock } from '@wemblix/schema/thread';

/** Whether the block is something that the bot says, as opposed to activity. */
export const isProseBlock = (block: MessageBlock): boolean =>
  block.kind === 'text' || (block.kind === 'progress' && !block.activity);
