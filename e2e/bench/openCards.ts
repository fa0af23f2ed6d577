/*
 * Measures how much longer a thread takes to open when it ends with cards that ask for something
 * or show a state, using the comparison with a plain thread from the pages benchmark.
 */
import { type Blocks, openingRatio } from './openPages';

const ROUNDS = 5;

/**
 * Builds a message with a single card. The given fields come last and so override the defaults.
 */
const ask = (own: Partial<Extract<Blocks[number], { kind: 'ask' }>>): Blocks => [
  { kind: 'ask', text: 'Send this e-mail?', detail: 'To: orders@harbour.example', ...own },
];
const choices = ['allow', 'always', 'deny'].map((id) => ({ id, label: id }));
const questions: Blocks[] = [
  ask({}),
  ask({ actions: choices }),
  ask({ actions: choices, approvalEffectId: 'effect', status: 'answered', answer: 'allow' }),
  ask({
    input: 'secret',
    credential: { name: 'shop', origin: 'https://shop.example', auth: { type: 'login' } },
  }),
  [{ kind: 'computer', state: 'Done', text: 'The box is **ticked**.' }],
];

export default async function measure() {
  // Flattening removes one level, so 5 copies of the 5 messages become 25 messages that each keep
  // their own block list.
  const messages = Array.from({ length: ROUNDS }, () => questions).flat();
  const ratio = await openingRatio(() => messages);
  const name = `time from the tap to the text of a thread with ${messages.length} cards vs. one without`;
  return [{ name, ratio, goal: 1.3 }];
}
