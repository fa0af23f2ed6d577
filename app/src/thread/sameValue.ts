import { isSameValue } from '@wemblix/client/state';
import { useState } from 'react';

/** The value of the drawing before, for as long as a new one says the same. */
export function useSameValue<Value>(next: Value): Value {
  const [held, setHeld] = useState(next);
  if (isSameValue(held, next)) return held;
  setHeld(next);
  return next;
}
