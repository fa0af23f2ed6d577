/*
 * Turns what the user does in a thread into outbox entries and server calls. A send takes a
 * snapshot of the composer, makes sure the outbox is ready, stores an entry, and clears the
 * composer only after that; delivery is then reported through a subscription, which refreshes the
 * thread or opens the group that the message went to. Answers, reactions and stops call the server
 * directly and refresh the history afterwards. The chosen reply and the page reply are state
 * shared between the composer and the next send, and both are cleared once an entry exists.
 */
import { findSwitchTarget } from '@wemblix/client/calls';
import { conversationId } from '@wemblix/client/chats';
import { resolveComposerSendPlan, type SlashAction } from '@wemblix/client/composer';
import { createAnswerNonces } from '@wemblix/client/messages';
import { pageReply } from '@wemblix/client/pages';
import { isActive } from '@wemblix/client/runs';
import { errorText, settleChange } from '@wemblix/client/server';
import { isSameValue } from '@wemblix/client/state';
import { isLiveMessage } from '@wemblix/client/thread';
import type { MessageReaction, ThreadMessage } from '@wemblix/schema/thread';
import { router } from 'expo-router';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { useI18n } from '../../appearance/language';
import { contentPreview } from '../../attachments/filePickers';
import { cancelFocusPrompt } from '../../chats/focusPrompt';
import { attachmentsOf, type ThreadAttachments } from '../../composer/attachmentState';
import type { ComposerDraftScope } from '../../composer/composerDrafts';
import { insertIntoComposer } from '../../composer/insertText';
import type { ComposerHandle, ComposerSnapshot } from '../../composer/threadComposer';
import type { MessageAnswer } from '../../messages/messageProps';
import { isOutboxReady, prepareUnsentSends, subscribeDelivered } from '../../outbox/outboxRunner';
import type { useThreadFeedback } from '../../outbox/threadFeedback';
import type { UnsentSend, UnsentSendPayload } from '../../outbox/unsentSend';
import { type PageReply, takePageReply } from '../../pages/pageReply';
import { showAlert } from '../../platform/alerts';
import { resumeNotifications, selectedSpaceId } from '../../session/spaceSelection';
import { useLatestActions } from '../../ui/latestActions';
import { chatSettingsRoute } from '../chatTitle';
import { showLatestThread } from '../history/messageJumps';
import type { ThreadRead } from '../history/readState';
import type { ThreadHistory } from '../history/threadHistory';
import type { ThreadListScroll } from '../list/listScroll';
import type { RosterBot } from '../threadContext';
import { runsOf } from '../threadFacts';
import { answerThreadMessage } from './answerMessage';
import { previewMessageText } from './messagePreview';
import { createReactions } from './reactions';

interface ThreadSendOptions {
  history: ThreadHistory;
  scroll: ThreadListScroll;
  read: ThreadRead;
  feedback: ReturnType<typeof useThreadFeedback>;
  attachments: ThreadAttachments;
  draftScope: ComposerDraftScope | null;
  bots: readonly RosterBot[];
  readOnly: boolean;
  focused: boolean;
  refresh: () => Promise<unknown>;
}

/** The message to reply to. */
interface Reply {
  target: ThreadMessage;
  quote?: string;
}

export type ThreadSend = ReturnType<typeof useThreadSend>;

/** Returns the actions of the user: send, answer, react, stop. */
export function useThreadSend(options: ThreadSendOptions) {
  const { history, scroll, read, feedback, attachments, bots, readOnly, focused } = options;
  const { target } = history;
  const { botId, groupId } = target;
  const threadKey = conversationId(target);
  const { t } = useI18n();
  // Null while no composer is mounted, for example for a paused bot; send then does nothing.
  const composerRef = useRef<ComposerHandle>(null);
  // A ref rather than state, so that a second tap sees the change at once, before any render.
  const isPreparing = useRef(false);
  // Created once per mounted hook, so that the nonces outlive renders and a retry of an answer can
  // find its earlier one.
  const [nonceOf] = useState(createAnswerNonces);
  const [sendReaction] = useState(() => createReactions(history));
  const [reply, setReply] = useState<Reply>();
  /** The page on which the user started to write this message. */
  const [page, setPage] = useState<PageReply['page']>();
  const [isStopping, setStopping] = useState(false);

  const refreshQuietly = () => void options.refresh().catch(() => {});
  const showLatest = () => {
    if (history.view().pinned) showLatestThread(history, scroll);
  };
  // Reading state and any pending jump are settled before scrolling, so that the list can follow
  // the new message at the latest end.
  const followOwnSend = () => {
    read.markCaughtUp();
    history.dropJump();
    showLatest();
    scroll.followOwnSend();
  };

  /** Adds the message to the outbox. If that fails, shows an alert and returns undefined. */
  const addToOutbox = (before: ComposerSnapshot) => {
    const files = attachmentsOf(attachments.store, threadKey);
    const plan = planOf(before, files.length > 0);
    // A plan that names the current group isn't a reroute; the message stays in this thread.
    const isRerouted = plan.rerouteGroupId !== null && plan.rerouteGroupId !== groupId;
    const messages = history.latest()?.messages ?? [];
    const ownReply = reply && durableReply(reply, history);
    // A page reply may change both the text and the message it refers to. Rerouted messages skip
    // this, since the page belongs to this conversation.
    const { text, replyToMessageId } =
      plan.shouldSend && !isRerouted
        ? pageReply(plan.trimmed, messages, page, ownReply?.target.id)
        : { text: plan.trimmed, replyToMessageId: undefined };
    // Found only if the id is among the loaded messages. A card takes precedence over the user's
    // own reply target, and its quote is left out.
    const card = messages.find(({ id }) => id === replyToMessageId);
    const groupTarget = isRerouted ? (plan.rerouteGroupId ?? undefined) : groupId;
    const answered = card ?? ownReply?.target;
    // The prompt text is displayed as typed unless the page reply changed the text; then the
    // changed text is shown and also replaces the trimmed text of the plan.
    const payload = {
      originThreadKey: threadKey,
      displayText: text === plan.trimmed ? before.promptText : text,
      mentions: before.mentions,
      replyPreview:
        (!card && ownReply?.quote) || (answered ? previewMessageText(answered, t) : null),
      initialBotTarget: botId,
      botTarget: groupTarget ? undefined : botId,
      groupTarget,
      reroutedToGroup: isRerouted,
      plan: { ...plan, trimmed: text },
      attachments: files,
      replyTargetId: answered?.id,
      replyQuote: card ? null : (ownReply?.quote ?? null),
      ...(card && { fromPage: true as const }),
    };
    // The caller stops on undefined before it resets anything, so the draft and its files survive
    // a failure.
    try {
      return feedback.sendAttempt(payload, history.spaceId ?? selectedSpaceId());
    } catch (error) {
      void showAlert(t('Failed to send message'), errorText(error));
      return undefined;
    }
  };

  const send = async () => {
    const before = composerRef.current?.snapshot();
    if (!before || readOnly || isStopping || isPreparing.current || attachments.importingShare())
      return;
    const hasFiles = attachmentsOf(attachments.store, threadKey).length > 0;
    const plan = planOf(before, hasFiles);
    if (plan.isNoOp) return;
    // Text that matches another bot switches to its thread instead of being sent. This applies
    // only in a bot's thread and without files, which the switch would leave behind.
    const other = botId && !hasFiles ? findSwitchTarget(plan.trimmed, bots) : undefined;
    if (other && other.id !== botId) {
      router.replace({ pathname: '/thread', params: { botId: other.id, name: other.name } });
      return;
    }

    // Without waiting, since the next letter may arrive together with this tap.
    if (!isOutboxReady()) {
      isPreparing.current = true;
      // Both outcomes resolve, so the flag below is cleared after a failure too, and the user can
      // try again.
      const failure = await prepareUnsentSends().then(
        () => undefined,
        (error: unknown) => errorText(error),
      );
      isPreparing.current = false;
      if (failure !== undefined) {
        void showAlert(t('Failed to send message'), failure);
        return;
      }
      // The user has continued to type.
      if (!isSameValue(composerRef.current?.snapshot(), before)) return;
    }
    // The thread may have been closed during the wait above.
    if (!history.isOpen()) return;
    const entry = addToOutbox(before);
    if (!entry) return;
    composerRef.current?.reset();
    // Removes just the files of the snapshot; others that are pending stay for the next message.
    attachments.setPendingAttachments((pending) =>
      pending.filter(({ id }) => !before.attachmentIds.includes(id)),
    );
    attachments.setAttachmentNotice(null);
    setReply(undefined);
    setPage(undefined);
    followOwnSend();
    await feedback.send(entry);
  };

  /** Moves a rejected message to the composer. Its reply target may have caused the error. */
  const returnToComposer = ({ displayText, mentions, attachments: files }: UnsentSendPayload) => {
    const insert = () =>
      insertIntoComposer(composerRef.current, options.draftScope, displayText, mentions);
    if (readOnly || !history.isOpen() || (displayText && !insert())) return false;
    const returned = files.map((file) => ({
      ...file,
      previewUri: contentPreview(file.mimeType, file.contentBase64),
    }));
    attachments.setPendingAttachments((pending) => [...pending, ...returned]);
    return true;
  };
  const retry = (entry: UnsentSend) => {
    // A refused entry goes back to the composer for editing, while others are sent again as they
    // are.
    if (entry.state === 'refused') {
      feedback
        .takeBack(entry, returnToComposer)
        .catch((error: unknown) => showAlert(t('Could not continue'), errorText(error)));
      return;
    }
    followOwnSend();
    void feedback.send(entry, true);
  };

  // An effect event reads the current focus and thread, which lets the subscription below be set
  // up once. The first two steps apply to deliveries from any thread, the rest only to this one
  // while it is focused.
  const onDelivered = useEffectEvent(({ payload }: UnsentSend) => {
    if (payload.initialBotTarget) cancelFocusPrompt(payload.initialBotTarget);
    // Notifications of the reply need an open connection.
    void resumeNotifications();
    if (payload.originThreadKey !== threadKey || !focused) return;
    if (payload.reroutedToGroup) {
      const name = payload.plan.rerouteGroupName ?? t('Group');
      const params = { groupId: payload.groupTarget ?? '', name };
      router.navigate({ pathname: '/group-thread', params });
      return;
    }
    showLatest();
    refreshQuietly();
  });
  useEffect(() => subscribeDelivered((entry) => onDelivered(entry)), []);

  const stop = async () => {
    if (readOnly || isStopping) return;
    setStopping(true);
    // Refreshes before looking at the runs, so the check judges by current data instead of the
    // list from before the stop.
    const hasStopped = async () => {
      await options.refresh();
      return !runsOf(history.latest()).some(({ status }) => isActive(status));
    };
    try {
      await settleChange(history.rpc('threads/stop', target), hasStopped);
    } catch (error) {
      setStopping(false);
      if (history.isOpen())
        void showAlert(t('Failed to stop work'), errorText(error, t('Try again.')));
      return;
    }
    // The stop has succeeded by now, so a failed refresh gets its own message rather than the
    // alert above.
    await options.refresh().catch((error: unknown) => {
      const detail = errorText(error, t('Failed to refresh'));
      feedback.setError(t('Work stopped, but the thread could not refresh: {detail}', { detail }));
    });
    // Cleared after the refresh, so sending stays blocked until then.
    setStopping(false);
  };

  /** Resolves to false after an error, which is shown to the user. */
  const react = async ({ id: messageId }: ThreadMessage, reaction: MessageReaction) => {
    if (readOnly) return false;
    try {
      const { runIds } = await sendReaction(messageId, reaction);
      // Without run ids there is no new work to load.
      if (runIds?.length) refreshQuietly();
      return true;
    } catch (error) {
      if (history.isOpen())
        void showAlert(t('Could not update reaction'), errorText(error, t('Try again.')));
      return false;
    }
  };

  // If the refresh fails, this returns the copy that is already loaded, or undefined if there is
  // none.
  const reload = async ({ id }: ThreadMessage) => {
    await options.refresh().catch(() => {});
    return history.latest()?.messages.find((message) => message.id === id);
  };
  const answer = (message: ThreadMessage, given: MessageAnswer) =>
    answerThreadMessage(
      {
        history,
        readOnly,
        markCaughtUp: read.markCaughtUp,
        refreshQuietly,
        reload,
        nonceOf,
        nameOf: (id) => bots.find((bot) => bot.id === id)?.name,
      },
      message,
      given,
    );

  // Anything but chat settings opens the account screen, and so do chat settings without a route.
  const runSlashAction = (id: SlashAction['id']) => {
    const settings = id === 'chat-settings' && chatSettingsRoute({ ...target, readOnly });
    router.navigate(settings || '/account');
  };

  /** Continues a message that the user started on a page. */
  const receivePageReply = useEffectEvent(() => {
    // Asks for the page reply only when a composer exists to receive it; otherwise a later render
    // tries again.
    const offered = composerRef.current && takePageReply(threadKey);
    if (!offered) return;
    composerRef.current?.addReply(offered.text);
    setReply(undefined);
    setPage(offered.page);
  });
  // Without dependencies: a paused bot has no composer until it is resumed.
  useEffect(() => {
    if (focused) receivePageReply();
  });

  const replyTo = (message: ThreadMessage, quote?: string) => {
    setReply({ target: message, quote });
    composerRef.current?.focus();
  };

  const actions = useLatestActions({
    replyTo,
    send,
    retry,
    stop,
    react,
    answer,
    reload,
    runSlashAction,
    composerEmptied: () => setPage(undefined),
  });
  // The sending flag is true while a stop is in progress; a send in preparation doesn't set it.
  return { ...actions, composerRef, reply, setReply, sending: isStopping };
}

/**
 * Returns the reply in a form that the server accepts: the finished message instead of its streamed
 * text, and undefined if the message no longer exists.
 */
function durableReply(reply: Reply, history: ThreadHistory): Reply | undefined {
  // With no history loaded, olderCursor is undefined rather than null, so a finished target is
  // kept.
  const { messages = [], olderCursor } = history.latest() ?? {};
  const { id, runId } = reply.target;
  if (isLiveMessage(reply.target)) {
    const isWritten = (message: ThreadMessage) =>
      message.role === 'bot' && message.runId === runId && !isLiveMessage(message);
    // A run can write several messages; if m4 and m6 are finished, the reply goes to m6. If none
    // is finished yet, the message is sent without this target.
    const target = runId && messages.findLast(isWritten);
    return target ? { ...reply, target } : undefined;
  }
  // A missing message counts as gone only if the whole history is loaded. Otherwise it may just be
  // older than the loaded part, and the reply is kept.
  const isAllLoaded = olderCursor === null && !history.view().pinned;
  return isAllLoaded && !messages.some((message) => message.id === id) ? undefined : reply;
}

/**
 * Shared by send and addToOutbox, so both judge the same snapshot by the same rules.
 */
const planOf = ({ promptText, mentions }: ComposerSnapshot, hasAttachments: boolean) =>
  resolveComposerSendPlan({ text: promptText, mentions, hasAttachments });
