import { type Conversation, conversationKey } from '@wemblix/client/chats';
import { isSameValue } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import { type RefObject, useEffect } from 'react';

import { offerCopy } from '../outbox/offerCopy';
import { outbox } from '../outbox/outboxRunner';
import { type ComposerDraftScope, readComposerDraft } from './composerDrafts';
import { insertIntoComposer } from './insertText';
import type { ComposerHandle } from './threadComposer';

// Saves unsent text when a session ends or a conversation is deleted. An open composer has the
// latest text and would overwrite its draft, so it has to be updated as well.

interface OpenComposer {
  draftScope: ComposerDraftScope;
  /** Null while the bot is paused. */
  composerRef: RefObject<ComposerHandle | null>;
}
const openComposers = new Set<OpenComposer>();

/** Registers the composer of a conversation while its screen is mounted. */
export function useOpenComposer(
  composerRef: RefObject<ComposerHandle | null>,
  draftScope: ComposerDraftScope | null,
): void {
  useEffect(() => {
    if (!draftScope) return;
    const open = { draftScope, composerRef };
    openComposers.add(open);
    return () => void openComposers.delete(open);
  }, [composerRef, draftScope]);
}

const composerWhere = (matches: (scope: ComposerDraftScope) => boolean) =>
  [...openComposers].findLast(({ draftScope }) => matches(draftScope))?.composerRef.current ?? null;

/**
 * Appends each unsent message to its author's draft, or offers to copy it if the draft can't be
 * saved. Attachments are only listed by name.
 */
export function moveUnsentToDrafts(): void {
  const unsaved: string[] = [];
  for (const { apiBase, userId, payload } of outbox.waitingSends()) {
    const { initialBotTarget: botId, originThreadKey, displayText, attachments } = payload;
    const threadKey = conversationKey(botId ? { botId } : { groupId: originThreadKey });
    const draftScope = { apiBase, userId, threadKey };
    const text = [displayText, ...attachments.map(({ name }) => name)].filter(Boolean).join('\n');
    const isSaved = () => `\n${readComposerDraft(draftScope).text}\n`.includes(`\n${text}\n`);
    // A previous run may have been terminated after this step, before the outbox was cleared.
    if (isSaved()) continue;
    const composer = composerWhere((scope) => isSameValue(scope, draftScope));
    insertIntoComposer(composer, draftScope, text, payload.mentions);
    // An open composer closes with the session, so only the stored draft counts.
    if (!isSaved()) unsaved.push(text);
  }
  const text = unsaved.join('\n');
  if (text) void offerCopy(text, { title: t('Failed to send message'), message: text });
}

/** Offers to copy the unsent text of a deleted conversation. Returns false if there is none. */
export function offerTypedText(chat: Conversation): boolean {
  const composer = composerWhere(({ threadKey }) => threadKey === conversationKey(chat));
  const text = composer?.snapshot().promptText;
  if (!text) return false;
  // Several callers may detect the deletion.
  composer.reset();
  void offerCopy(text, { title: t("This page isn't available"), message: text });
  return true;
}
