import { useEffect, useRef, useState } from 'react';

import { copyText } from '../platform/clipboard';

/** Copies texts to the clipboard. `isCopied` is true for a moment after each success. */
export function useCopied(shownMs: number) {
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const copy = async (text: string): Promise<void> => {
    try {
      await copyText(text);
    } catch {
      return;
    }
    setCopied(true);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), shownMs);
  };
  return { isCopied, copy };
}
