import { composerText, withInsertedText } from '@wemblix/client/composer';

import { type ComposerDraftScope, readComposerDraft, writeComposerDraft } from './composerDrafts';
import type { ComposerHandle } from './threadComposer';

/**
 * Adds a text to what is being written. While the bot is paused there is no composer: the text waits
 * in the draft, which the next one reads.
 */
export function insertIntoComposer(
  composer: ComposerHandle | null,
  draftScope: ComposerDraftScope | null,
  inserted: string,
): void {
  if (composer) {
    composer.insert(inserted);
  } else if (draftScope) {
    const draft = readComposerDraft(draftScope);
    const { text, bindings } = withInsertedText(composerText(draft.text, draft.bindings), inserted);
    writeComposerDraft(draftScope, text, bindings);
  }
}
