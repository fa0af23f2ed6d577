import { type Conversation, conversationKey } from '@wemblix/client/chats';
import { isSameValue } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import { type RefObject, useEffect } from 'react';

import { offerCopy } from '../outbox/offerCopy';
import { outbox } from '../outbox/outboxRunner';
import { type ComposerDraftScope, readComposerDraft } from './composerDrafts';
import { insertIntoComposer } from './insertText';
import type { ComposerHandle } from './threadComposer';

// What a user has written outlives the session and the conversation that it was written in. An open
// composer holds the newest text, and would overwrite a draft that changed without it.

interface OpenComposer {
  draftScope: ComposerDraftScope;
  /** Empty while the bot is paused. */
  composerRef: RefObject<ComposerHandle | null>;
}
const openComposers = new Set<OpenComposer>();

/** Registers the composer of a conversation while its screen is open. */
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
  [...openComposers].find(({ draftScope }) => matches(draftScope))?.composerRef.current ?? null;

/** Adds each message that waits to be sent to its author's draft. A draft can only name the files. */
export function moveUnsentToDrafts(): void {
  for (const { apiBase, userId, payload } of outbox.waitingSends()) {
    const { initialBotTarget: botId, originThreadKey, displayText, attachments } = payload;
    const threadKey = conversationKey(botId ? { botId } : { groupId: originThreadKey });
    const draftScope = { apiBase, userId, threadKey };
    const text = [displayText, ...attachments.map(({ name }) => name)].filter(Boolean).join('\n');
    // The app may have been stopped after this step, and before the outbox was cleared.
    if (`\n${readComposerDraft(draftScope).text}\n`.includes(`\n${text}\n`)) continue;
    const composer = composerWhere((scope) => isSameValue(scope, draftScope));
    insertIntoComposer(composer, draftScope, text, payload.mentions);
  }
}

/** Offers to copy what was typed into a conversation that is gone. False when there is nothing. */
export function offerTypedText(chat: Conversation): boolean {
  const composer = composerWhere(({ threadKey }) => threadKey === conversationKey(chat));
  const text = composer?.snapshot().promptText;
  if (!text) return false;
  // More than one place may notice that the conversation is gone.
  composer.reset();
  void offerCopy(text, { title: t("This page isn't available"), message: text });
  return true;
}
