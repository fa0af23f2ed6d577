import { isUndoableChange } from '@wemblix/client/messages';

import type { CardProps } from '../messageProps';
import { ActionCard } from './actionCard';
import { AskBlock } from './askBlock';
import { ChangeUndo } from './changeUndo';
import { ImageAskCard, isImageAsk } from './imageAskCard';

/** What a bot asks, or tells that it has changed. */
export function AskCard(props: CardProps<'ask'>) {
  const { block } = props;
  if (isUndoableChange(block)) return <ChangeUndo {...props} />;
  if (block.imageRequest || block.actions?.length)
    return isImageAsk(block) ? <ImageAskCard {...props} /> : <ActionCard {...props} />;
  return <AskBlock {...props} />;
}
