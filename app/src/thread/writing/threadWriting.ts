/*
 * Gathers what the composer of one thread needs into a single object. A draft scope built from the
 * user, bot and group ids is shared by attachments, sending, prompt insertion and the registration
 * of the open composer, so they all refer to the same draft. The hooks depend on each other in
 * order: sending takes the attachments and supplies the composer ref, which registration and
 * prompt insertion then use.
 */
import { channelMessageSender, memberName } from '@wemblix/client/messages';
import type { Me } from '@wemblix/schema/account';

import { useI18n } from '../../appearance/language';
import { useThreadAttachments } from '../../composer/attachmentState';
import { composerDraftScope } from '../../composer/composerDrafts';
import { insertIntoComposer } from '../../composer/insertText';
import { useOpenComposer } from '../../composer/openComposers';
import { useCreativeApps } from '../creativeApps';
import type { OpenConversation } from '../history/openConversation';
import type { ThreadFacts } from '../threadFacts';
import { useThreadSend } from './threadSend';

export type ThreadWriting = ReturnType<typeof useThreadWriting>;

/** Returns the state of the composer: attachments, reply target, creative prompts and sending. */
export function useThreadWriting(
  conversation: OpenConversation,
  { currentBot, members, displayName }: ThreadFacts,
  me: Me | null,
) {
  const { target, spaceId, userId, readOnly, focused, history, roster } = conversation;
  const { scroll, read, feedback, refresh } = conversation;
  const { t } = useI18n();
  const draftScope = composerDraftScope(userId, target.botId, target.groupId);
  const attachments = useThreadAttachments(target, draftScope, readOnly, me);
  const { composerRef, ...send } = useThreadSend({
    history,
    scroll,
    read,
    feedback,
    attachments,
    draftScope,
    bots: roster.bots,
    readOnly,
    focused,
    refresh,
  });
  useOpenComposer(composerRef, draftScope);
  const creativeApps = useCreativeApps({
    bot: currentBot,
    spaceId,
    readOnly,
    attachments,
    // Reads the ref when a prompt is inserted, not during render, when the composer may not be
    // mounted yet.
    insert: (prompt) => void insertIntoComposer(composerRef.current, draftScope, prompt),
  });
  // A user message is attributed to the channel sender found in its blocks, or else to "You". For
  // other roles the bot id is looked up among the members, with the display name as fallback when
  // that yields nothing.
  const answered = send.reply?.target;
  const replyAuthor =
    answered?.role === 'user'
      ? (channelMessageSender(answered.blocks) ?? t('You'))
      : (memberName(members, answered?.botId) ?? displayName);
  // The sheet shows this notice itself.
  const attachmentNotice = creativeApps.sheet ? null : attachments.attachmentNotice;
  // The spread comes first so that the notice computed above replaces the one in `attachments`.
  return {
    attachments: { ...attachments, attachmentNotice },
    composerRef,
    draftScope,
    send,
    replyAuthor,
    creativeApps,
  };
}
