import { useEffect, useState } from 'react';

import { registerSessionDiskCache } from '../../session/sessionHooks';
import type { CardProps } from '../messageProps';

/**
 * Unsent answers by question, for users who look something up in another chat first. Kept in memory
 * only, since they may be private. Never contains secrets.
 */
const unsent = new Map<string, string>();
registerSessionDiskCache(() => unsent.clear());

/** State of a question's answer field. */
export function useTypedAnswer(
  { message, block }: CardProps<'ask'>,
  isAnswered: boolean,
): [string, (text: string) => void] {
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
