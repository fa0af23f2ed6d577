import { isSameValue } from '@wemblix/client/state';
import { useState } from 'react';

/** Returns the previous value while the next one is deeply equal, to keep references stable. */
export function useSameValue<Value>(next: Value): Value {
  const [held, setHeld] = useState(next);
  if (isSameValue(held, next)) return held;
  setHeld(next);
  return next;
}
