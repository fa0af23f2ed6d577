import type { AskBlock, ThreadMessage } from '@wemblix/schema/thread';
import { isSecretAskBlock } from '../approvals/askBlocks';
import { imageReviewDecision } from '../creative/imageAnswers';
import { acceptsInstructions, askAnswerText } from './askAnswers';

// What became of an answer whose reply is missing, or that was refused because somebody was quicker.

type AskingMessage = Pick<ThreadMessage, 'blocks'>;

const asksOf = ({ blocks }: AskingMessage) =>
  blocks.filter((block): block is AskBlock => block.kind === 'ask');

/** The question that waited in a message, and no longer does. */
export function askAnsweredSince(before: AskingMessage, now: AskingMessage): AskBlock | undefined {
  const earlier = asksOf(before);
  return asksOf(now).find(
    ({ status }, place) => status === 'answered' && earlier[place]?.status !== 'answered',
  );
}

/** An answer as it is sent. */
type GivenAnswer = Pick<AskBlock, 'answer' | 'choices' | 'other'> & {
  dismiss?: true;
  remember?: false;
};

/** Does the question stand answered as the user wanted? */
export const isAnsweredAs = (
  ask: AskBlock,
  { answer, choices, other, dismiss, remember }: GivenAnswer,
): boolean =>
  meaningOf(ask) ===
  meaningOf({ ...ask, answer, choices, other, dismissed: dismiss, remembered: remember });

/** Servers store answers in ways of their own: what counts is what they come to. */
function meaningOf(ask: AskBlock): string {
  const { answer = '', dismissed, remembered, imageRequest } = ask;
  if (dismissed) return 'dismissed';
  if (isSecretAskBlock(ask)) return remembered === false ? 'sent' : 'saved';
  if (answer === 'deny') return 'denied';
  if (imageRequest)
    return imageReviewDecision(imageRequest, answer) === 'revise' ? 'revised' : 'allowed';
  return acceptsInstructions(ask) ? 'allowed' : askAnswerText(ask).trim();
}
