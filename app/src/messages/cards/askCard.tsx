import { isUndoableChange } from '@wemblix/client/messages';

import type { CardProps } from '../messageProps';
import { ActionCard } from './actionCard';
import { AskBlock } from './askBlock';
import { ChangeUndo } from './changeUndo';
import { ImageAskCard, isImageAsk } from './imageAskCard';

/** A bot's question, or a change that the user can undo. */
export function AskCard(props: CardProps<'ask'>) {
  const { block } = props;
  if (isUndoableChange(block)) return <ChangeUndo {...props} />;
  if (block.imageRequest || block.actions?.length)
    return isImageAsk(block) ? <ImageAskCard {...props} /> : <ActionCard {...props} />;
  return <AskBlock {...props} />;
}
