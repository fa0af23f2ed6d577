import { useEffect, useState } from 'react';

import { registerUserCache } from '../../session/sessionHooks';
import type { CardProps } from '../messageProps';

/**
 * Unsent answers by question, for users who look something up in another chat first. Kept in memory
 * only, since they may be private. Never contains secrets.
 */
const unsent = new Map<string, string>();
registerUserCache(() => unsent.clear());

export type TypedAnswer = [text: string, setText: (text: string) => void];

/** State of a question's text field. */
export function useTypedAnswer(
  { message, block }: CardProps<'ask'>,
  isAnswered: boolean,
): TypedAnswer {
  const question = `${message.id} ${block.text}`;
  const isKept = block.input !== 'secret';
  const [typed, setTyped] = useState((isKept && unsent.get(question)) || '');
  useEffect(() => {
    if (isAnswered) unsent.delete(question);
  }, [isAnswered, question]);
  const change = (text: string) => {
    setTyped(text);
    if (isKept) unsent.set(question, text);
  };
  return [typed, change];
}
