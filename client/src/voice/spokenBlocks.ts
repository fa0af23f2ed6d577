import type { MessageBlock } from '@wemblix/schema/thread';
import { joinBlockTexts } from '../messages/blockTexts';

/** Returns the text that is read aloud for a message. */
export const speechFromBlocks = (blocks: readonly MessageBlock[]): string =>
  joinBlockTexts(blocks, 'spoken');
