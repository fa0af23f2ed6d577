import type { ComposerText } from '@wemblix/client/composer';
import type { ObservableStore } from '@wemblix/client/state';
import { useEffect } from 'react';

import { subscribeAppState } from '../platform/appForeground';
import { type ComposerDraftScope, writeComposerDraft } from './composerDrafts';

const SAVE_DELAY_MS = 500;

type Draft = Pick<ComposerText, 'text' | 'bindings'>;
type Composer = Pick<ObservableStore<Draft>, 'getSnapshot' | 'subscribe'>;

/** Saves the draft after a pause in typing, and when the app goes to the background. */
export function useKeptDraft(composer: Composer, scope: ComposerDraftScope | null): void {
  useEffect(() => (scope ? keepDraft(composer, scope) : undefined), [composer, scope]);
}

function keepDraft(composer: Composer, scope: ComposerDraftScope): () => void {
  let latest: Draft | undefined;
  let isSaved = false;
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
