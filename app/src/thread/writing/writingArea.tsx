/*
 * Renders the bottom of a thread: a dock with notices, the reply quote, pending attachments and an
 * activity strip, around either the composer or a bar for a paused bot. Its state comes from the
 * conversation, the thread facts and the object built by `useThreadWriting`, which the caller
 * spreads into the props. The component itself adds mention targets, skills, incoming shares and
 * voice calls. User actions go back through the setters and callbacks of `attachments` and `send`,
 * so no draft or reply state is held here.
 */
import { conversationId } from '@wemblix/client/chats';
import { buildComposerMentionOptions } from '@wemblix/client/composer';
import { cronLabels } from '@wemblix/client/routines';
import type { Me } from '@wemblix/schema/account';
import { canTogglePause } from '@wemblix/schema/bots';
import type { ComponentProps } from 'react';

import { useI18n } from '../../appearance/language';
import { useCallBotId } from '../../calls/callStore';
import { useThreadVoiceCall } from '../../calls/threadCall';
import { setBotPaused } from '../../chats/chatActions';
import { composerMentionLabels } from '../../composer/composerDrafts';
import { useThreadMentionCatalog } from '../../composer/mentionCatalog';
import { useIncomingShareImport } from '../../composer/shareImport';
import { ThreadComposer } from '../../composer/threadComposer';
import { ThreadFetchErrorNotice } from '../../runs/runErrorNotice';
import type { OpenConversation } from '../history/openConversation';
import { useSameValue } from '../sameValue';
import { useAgentSkills } from '../threadContext';
import type { ThreadFacts } from '../threadFacts';
import { ActivityStrip } from './activityStrip';
import { ThreadComposerDock } from './composerDock';
import { PausedBar } from './pausedBar';
import type { ThreadWriting } from './threadWriting';

type DockProps = ComponentProps<typeof ThreadComposerDock>;

/**
 * Follows the types of the dock and of `useThreadWriting`, so a field added to the result of that
 * hook becomes a required prop here unless it is optional or omitted like `creativeApps`.
 */
interface WritingAreaProps
  extends Pick<DockProps, 'columnPadding' | 'onHeight'>,
    Omit<ThreadWriting, 'creativeApps'> {
  conversation: OpenConversation;
  facts: ThreadFacts;
  me: Me | null;
}

/** The composer, or the reason why no message can be written. */
export function WritingArea(props: WritingAreaProps) {
  const { conversation, facts, me, attachments, composerRef, draftScope, send } = props;
  const { target, spaceId, readOnly, visible, roster, view, feedback } = conversation;
  const { botId, groupId } = target;
  const { titleBot, displayName, stripBot, activityLine } = facts;
  // Removal passes this setter a function that filters the latest pending list by id, so two quick
  // removals both take effect. The dock shows `activePendingAttachments`, but the filter runs on
  // the whole pending list.
  const { setPendingAttachments } = attachments;
  const { setReply } = send;
  // Identifies the thread for both the mention catalog and the share import, so the two must keep
  // using the same key.
  const threadKey = conversationId(target);
  const { t, locale } = useI18n();
  const agentSkills = useAgentSkills(conversation.history, visible);
  // Bots change often, but rarely the fields that mentions need.
  const mentionable = useSameValue(roster.bots.map(({ id, name }) => ({ id, name })));
  // Receives the stabilised id and name pairs, not `roster.bots`, so that a change of a bot's
  // status alone does not look like a new list of bots. The composer reports through
  // `onMentionRequested` when mentions are wanted.
  const { routines, connectors, onMentionRequested } = useThreadMentionCatalog(
    threadKey,
    mentionable,
    visible,
  );
  useIncomingShareImport({
    attachments,
    composerRef,
    draftScope,
    readOnly,
    threadKey,
    uploadConfig: me,
  });
  // Offers "everyone" in groups only. `routines` and `connectors` come after the roster spread, so
  // the catalog's values win should the roster have fields of the same name. The cron labels
  // follow the current locale.
  const mentionTargets = buildComposerMentionOptions({
    query: '',
    includeEveryone: Boolean(groupId),
    currentGroupId: groupId,
    ...roster,
    routines,
    connectors,
    cronLabels: cronLabels(locale),
    labels: composerMentionLabels(),
  });
  const callBotId = useCallBotId();
  // The check for `undefined` matters in a thread without a bot id: two undefined ids would
  // compare equal and mark the thread as being on a call.
  const onCall = botId !== undefined && callBotId === botId;
  const call = useThreadVoiceCall({
    botId,
    spaceId,
    readOnly,
    displayName,
    bots: roster.bots,
  });
  // The fallback for the id serves the type only: `resume` is handed out in the paused branch,
  // which requires a bot id.
  const resume = () => setBotPaused(botId ?? '', false, spaceId);
  // Needs a bot id as well as a pause time, so a thread without its own bot never shows the paused
  // bar, even if `titleBot` is paused.
  const isPaused = Boolean(botId && titleBot?.pausedAt);
  // A read-only thread hides the dock but keeps it mounted. A pause goes further: it unmounts the
  // composer and drops the activity strip, while the notice, reply and attachments stay in the
  // dock. The bar gets a resume handler only if `canTogglePause` accepts the bot. Importing a
  // share and reading picked files both count as `readingFiles` for the composer.
  return (
    <ThreadComposerDock
      hidden={readOnly}
      columnPadding={props.columnPadding}
      notice={<ThreadFetchErrorNotice error={feedback.error} showingSaved={view.showingSaved} />}
      onHeight={props.onHeight}
      target={target}
      replyTarget={send.reply?.target}
      replyAuthor={props.replyAuthor}
      replyQuote={send.reply?.quote}
      onDismissReply={() => setReply(undefined)}
      attachmentNotice={attachments.attachmentNotice}
      attachments={attachments.activePendingAttachments}
      onRemoveAttachment={(removed) =>
        setPendingAttachments((pending) => pending.filter(({ id }) => id !== removed))
      }
      activityStrip={
        !isPaused &&
        stripBot && (
          <ActivityStrip
            bot={stripBot}
            status={stripBot.status}
            composing={stripBot.composing}
            line={activityLine}
            needsModel={me?.needsModel}
            isErrorShown={Boolean(feedback.error)}
          />
        )
      }
    >
      {isPaused ? (
        <PausedBar onResume={titleBot && canTogglePause(titleBot) ? resume : undefined} />
      ) : (
        <ThreadComposer
          ref={composerRef}
          draftScope={draftScope}
          agentSkills={agentSkills}
          composerMentionTargets={mentionTargets}
          onMentionRequested={onMentionRequested}
          composerPrompt={t('Message {name}', { name: displayName })}
          replyTargetId={send.reply?.target.id}
          replyQuote={send.reply?.quote}
          attachmentIds={attachments.activePendingAttachments.map(({ id }) => id)}
          botId={botId}
          inFront={conversation.focused}
          onCall={onCall}
          isCalling={call.isStarting}
          startVoiceCall={call.startVoiceCall}
          working={facts.isWorking}
          sending={send.sending}
          readingFiles={attachments.shareImporting || attachments.readingFiles}
          attachActions={attachments.attachActions}
          attachFrom={attachments.attachFrom}
          send={send.send}
          stop={send.stop}
          onSlashAction={send.runSlashAction}
          onEmptied={send.composerEmptied}
        />
      )}
    </ThreadComposerDock>
  );
}
