import { createListeners } from '@wemblix/client/state';
import {
  createContext,
  type Dispatch,
  type ReactNode,
  type SetStateAction,
  useContext,
  useEffect,
  useSyncExternalStore,
} from 'react';

import { registerUserCache } from './sessionHooks';

/**
 * Unsent answers by question, for users who look something up in another chat first. Kept in memory
 * only, since they may be private.
 */
const answers = new Map<string, Readonly<Record<string, unknown>>>();
registerUserCache(() => answers.clear());

const { subscribe, notify } = createListeners();

const QuestionContext = createContext('');

interface KeptAnswerProps {
  /** Identifies the question. */
  question: string;
  isAnswered: boolean;
  children: ReactNode;
}

/** Wraps a question whose unsent answer is kept until the question is answered. */
export function KeptAnswer({ question, isAnswered, children }: KeptAnswerProps) {
  useEffect(() => {
    // Not earlier, since the card may still display parts of it.
    return () => void (isAnswered && answers.delete(question));
  }, [question, isAnswered]);
  return <QuestionContext value={question}>{children}</QuestionContext>;
}

/**
 * Like `useState`, for a part of the unsent answer to the question around the component. Never for
 * secrets.
 */
export function useKeptAnswer<Value>(
  part: string,
  initial: Value,
): [Value, Dispatch<SetStateAction<Value>>] {
  const question = useContext(QuestionContext);
  const read = () => answers.get(question)?.[part] as Value | undefined;
  const value = useSyncExternalStore(subscribe, read) ?? initial;
  const setValue = (change: SetStateAction<Value>) => {
    const isUpdate = typeof change === 'function';
    const next = isUpdate ? (change as (last: Value) => Value)(read() ?? initial) : change;
    answers.set(question, { ...answers.get(question), [part]: next });
    notify();
  };
  return [value, setValue];
}
