import type { AskBlock, ThreadMessage } from '@wemblix/schema/thread';
import { isSecretAskBlock } from '../approvals/askBlocks';
import { imageReviewDecision } from '../creative/imageAnswers';
import { acceptsInstructions, askAnswerText } from './askAnswers';

// Checks whether an answer was processed after its response was lost, or after it was refused
// because somebody else had answered first.

type AskingMessage = Pick<ThreadMessage, 'blocks'>;

const asksOf = ({ blocks }: AskingMessage) =>
  blocks.filter((block): block is AskBlock => block.kind === 'ask');

/** The question that was open in the earlier version of a message, and is answered now. */
export function askAnsweredSince(before: AskingMessage, now: AskingMessage): AskBlock | undefined {
  const earlier = asksOf(before);
  return asksOf(now).find(
    ({ status }, place) => status === 'answered' && earlier[place]?.status !== 'answered',
  );
}

/** The fields of an answer request. */
type GivenAnswer = Pick<AskBlock, 'answer' | 'choices' | 'other'> & {
  dismiss?: true;
  remember?: false;
};

/** Whether the stored answer of a question equals the one that was sent. */
export const isAnsweredAs = (
  ask: AskBlock,
  { answer, choices, other, dismiss, remember }: GivenAnswer,
): boolean =>
  meaningOf(ask) ===
  meaningOf({ ...ask, answer, choices, other, dismissed: dismiss, remembered: remember });

/** Servers store answers in different forms, so they are compared by their effect. */
function meaningOf(ask: AskBlock): string {
  const { answer = '', dismissed, remembered, imageRequest } = ask;
  if (dismissed) return 'dismissed';
  if (isSecretAskBlock(ask)) return remembered === false ? 'sent' : 'saved';
  if (answer === 'deny') return 'denied';
  if (imageRequest)
    return imageReviewDecision(imageRequest, answer) === 'revise' ? 'revised' : 'allowed';
  return acceptsInstructions(ask) ? 'allowed' : askAnswerText(ask).trim();
}
