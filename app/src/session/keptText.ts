import { useEffect, useEffectEvent, useState } from 'react';

import { isAppInForeground, isForegroundState, subscribeAppState } from '../platform/appForeground';
import { returnRecord } from './returnRecord';

interface EditedText {
  text: string;
  /** Undefined until it is loaded. */
  saved: string | undefined;
}

/** People may return to a long text after days. It can't overwrite newer changes. */
const A_WEEK = { minutes: 7 * 24 * 60 };

/**
 * Keeps the unsaved text of an editor if Android ends the app in the background. `restore` is called
 * when the text is edited again, unless the saved text has changed since. Not for secrets.
 *
 * Call the returned function if the text was saved as a new record, which doesn't change `saved`.
 */
export function useKeptText(
  id: string,
  { text, saved, restore }: EditedText & { restore: (text: string) => void },
): () => void {
  const [record] = useState(() => returnRecord<EditedText>(`text ${id}`, A_WEEK));
  const isUnsaved = saved !== undefined && text !== saved;
  const keep = useEffectEvent(() => void record.save({ text, saved }));
  const offer = useEffectEvent((kept: EditedText) => {
    // It was saved while the app was in the background.
    if (kept.text === saved) void record.forget();
    else if (!isUnsaved && kept.saved === saved) restore(kept.text);
  });

  useEffect(() => {
    if (saved !== undefined) void record.load().then((kept) => kept && offer(kept));
  }, [record, saved]);
  useEffect(() => {
    if (!isUnsaved) return undefined;
    const unsubscribe = subscribeAppState((state) => {
      if (!isForegroundState(state)) keep();
    });
    return () => {
      unsubscribe();
      // The text has been saved or discarded. In the background, Android has closed the screen.
      if (isAppInForeground()) void record.forget();
    };
  }, [record, isUnsaved]);
  return () => void record.forget();
}
