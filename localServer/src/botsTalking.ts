/*
 * Generates a long sample conversation as a flat list of lines. Each of the 70 rounds gives a
 * question and its answer, so the result has 140 entries.
 */
import type { MessageBlock } from '@wemblix/schema/thread';
import type { Line } from './sampleWorld';

const ROUNDS = 70;
const DISHES = ['the soup', 'the tart', 'the bread', 'the salad', 'the cake'];

/** A conversation between Sol and Tess that spans several pages of history. */
export const botsTalking = (): Line[] =>
  Array.from({ length: ROUNDS }, (_, round): Line[] => {
    // Falls by 20 per round, from 20,000 to 18,620; the answer lies 3 below its question.
    const minutes = 20_000 - round * 20;
    // Repeats after five dishes, so round 5 is about the soup again.
    const dish = DISHES[round % DISHES.length];
    const question: MessageBlock = {
      kind: 'bot_message_sent',
      toBotId: 'bot-tess',
      toBotName: 'Tess',
      text: `What did the guests say about ${dish}?`,
      intent: 'fyi',
    };
    const answer: MessageBlock = {
      kind: 'bot_message_received',
      fromBotId: 'bot-tess',
      fromBotName: 'Tess',
      text: `They liked **${dish}**: ${round + 3} of them wrote so.`,
      intent: 'fyi',
    };
    return [
      [minutes, 'bot-sol', [question]],
      [minutes - 3, 'bot-sol', [answer]],
    ];
  }).flat();
