import type { MessageBlock } from '@wemblix/schema/thread';

/** Does the block hold words for its reader, rather than tell what the bot does? */
export const isProseBlock = (block: MessageBlock): boolean =>
  block.kind === 'text' || (block.kind === 'progress' && !block.activity);
