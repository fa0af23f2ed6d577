import { composerText, type PromptMention, withInsertedText } from '@wemblix/client/composer';

import { type ComposerDraftScope, readComposerDraft, writeComposerDraft } from './composerDrafts';
import type { ComposerHandle } from './threadComposer';

/**
 * Adds text to the composer. While the bot is paused there is none, so the text is added to the
 * stored draft. Returns false if that fails.
 */
export function insertIntoComposer(
  composer: ComposerHandle | null,
  draftScope: ComposerDraftScope | null,
  inserted: string,
  mentions?: readonly PromptMention[],
): boolean {
  if (composer) {
    composer.insert(inserted, mentions);
    return true;
  }
  if (!draftScope) return false;
  const draft = readComposerDraft(draftScope);
  const written = composerText(draft.text, draft.bindings);
  const { text, bindings } = withInsertedText(written, inserted, mentions);
  return writeComposerDraft(draftScope, text, bindings);
}
