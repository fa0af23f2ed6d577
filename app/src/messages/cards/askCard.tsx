import { isUndoableChange } from '@wemblix/client/messages';

import { KeptAnswer } from '../../session/keptAnswer';
import type { CardProps } from '../messageProps';
import { ActionCard } from './actionCard';
import { AskBlock } from './askBlock';
import { ChangeUndo } from './changeUndo';
import { ImageAskCard, isImageAsk } from './imageAskCard';

/** A bot's question, or a change that the user can undo. */
export function AskCard(props: CardProps<'ask'>) {
  const { block, message } = props;
  if (isUndoableChange(block)) return <ChangeUndo {...props} />;
  const { text, status, approvalEffectId, imageRequest } = block;
  // A message can contain the same question twice, and an image request changes in each step.
  const question = [
    message.id,
    message.blocks.indexOf(block),
    text,
    approvalEffectId ?? imageRequest?.planId,
  ];
  return (
    <KeptAnswer question={question.join(' ')} isAnswered={status === 'answered'}>
      <Question {...props} />
    </KeptAnswer>
  );
}

function Question(props: CardProps<'ask'>) {
  const { block } = props;
  if (block.imageRequest || block.actions?.length)
    return isImageAsk(block) ? <ImageAskCard {...props} /> : <ActionCard {...props} />;
  return <AskBlock {...props} />;
}
