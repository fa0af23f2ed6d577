import { type ComposerText, composerText } from '@wemblix/client/composer';
import type { ObservableStore } from '@wemblix/client/state';
import { useEffect } from 'react';

import { subscribeAppState } from '../platform/appForeground';
import { type ComposerDraftScope, readComposerDraft, writeComposerDraft } from './composerDrafts';

const SAVE_DELAY_MS = 500;

type Composer = ObservableStore<ComposerText>;

/**
 * Saves the draft after a pause in typing, and when the app goes to the background. If the same
 * conversation was open on a screen above, takes over what the user has changed or sent there.
 */
export function useKeptDraft(
  composer: Composer,
  scope: ComposerDraftScope | null,
  inFront: boolean,
): void {
  useEffect(() => {
    if (!scope) return;
    const stored = readComposerDraft(scope).text;
    const stop = keepDraft(composer, scope, stored);
    if (inFront) return stop;
    return () => {
      stop();
      const { text, bindings } = readComposerDraft(scope);
      if (text === stored) return;
      composer.update((current) => ({
        ...composerText(text, bindings),
        shownTexts: [current.text],
      }));
    };
  }, [composer, scope, inFront]);
}

function keepDraft(composer: Composer, scope: ComposerDraftScope, stored: string): () => void {
  const initial = composer.getSnapshot();
  let isSaved = initial.text === stored;
  let latest: Pick<ComposerText, 'text' | 'bindings'> | undefined = isSaved ? initial : undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const flushDraftSave = () => {
    clearTimeout(timer);
    // After an error, the next change or the unmount retries it.
    if (latest && !isSaved) isSaved = writeComposerDraft(scope, latest.text, latest.bindings);
  };
  const noteChange = () => {
    const { text, bindings } = composer.getSnapshot();
    if (latest?.text === text && latest.bindings === bindings) return;
    latest = { text, bindings };
    isSaved = false;
    clearTimeout(timer);
    if (text) timer = setTimeout(flushDraftSave, SAVE_DELAY_MS);
    else flushDraftSave();
  };

  noteChange();
  const unsubscribe = composer.subscribe(noteChange);
  const unsubscribeAppState = subscribeAppState((state) => {
    if (state !== 'active') flushDraftSave();
  });
  return () => {
    unsubscribe();
    unsubscribeAppState();
    flushDraftSave();
  };
}
