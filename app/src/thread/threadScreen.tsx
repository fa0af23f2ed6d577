import { chatUserBubbleColors } from '@wemblix/client/avatars';
import { conversationId } from '@wemblix/client/chats';
import { channelMessageSender, memberName, threadColumnPadding } from '@wemblix/client/messages';
import { newestPageCards } from '@wemblix/client/pages';
import { newClientId } from '@wemblix/client/text';
import { isOwnThreadMessage, latestThreadRowKey } from '@wemblix/client/thread';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { router, useIsFocused, useRoute } from 'expo-router';
import { useContext, useEffect, useState } from 'react';
import { ActivityIndicator, I18nManager, StyleSheet, View } from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import { FadeIn } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { InboxBesideContext, readableGutters } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { useSplitView } from '../appearance/splitView';
import { useMobileTokens } from '../appearance/theme';
import { useCallBotId } from '../calls/callStore';
import { useArchivedBot } from '../chats/archivedLists';
import { useInboxBot, useInboxGroup } from '../chats/chatDirectory';
import { useThreadAttachments } from '../composer/attachmentState';
import { composerDraftScope } from '../composer/composerDrafts';
import { insertIntoComposer } from '../composer/insertText';
import { QuoteSheet } from '../composer/quoteSheet';
import { FailedSendBubble } from '../messages/failedSendBubble';
import { SelectTextSheet } from '../messages/messageMenuHost';
import type { KnownBot, MessageThread, ThreadRowActions } from '../messages/messageProps';
import { useThreadFeedback } from '../outbox/threadFeedback';
import { useChatOnScreen } from '../pages/chatOnScreen';
import { NewestPageCards } from '../pages/pageCard';
import { useAppForeground } from '../platform/appForeground';
import { ThreadErrorNotice, ThreadFetchErrorNotice } from '../runs/runErrorNotice';
import { RunErrorSheet } from '../runs/runErrorSheet';
import { useLatestActions } from '../ui/latestActions';
import { Animated } from '../ui/libraries';
import { useAutoSpeakReply, useSpeakMessages } from '../voice/readReplies';
import { useCreativeApps } from './creativeApps';
import { useThreadPaging } from './history/historyPaging';
import { liveEndRunError, showLatestThread } from './history/messageJumps';
import { useThreadRead } from './history/readState';
import { useThreadSnapshot } from './history/threadHistory';
import { useThreadSync } from './history/threadSync';
import { LoadEarlierButton } from './list/listControls';
import { useThreadListScroll } from './list/listScroll';
import { ThreadMessageList } from './list/threadMessageList';
import { type ThreadRow, useThreadRows } from './list/threadRows';
import { useThreadTranscript } from './list/transcript';
import { useUnreadPlace } from './list/unreadPlace';
import { ThreadWorkingFooter } from './list/workingFooter';
import { useSameValue } from './sameValue';
import { useMe, useThreadBots, useThreadFocus } from './threadContext';
import { threadFacts } from './threadFacts';
import { useThreadHeader } from './threadHeader';
import { useThreadRunError } from './threadRunError';
import { useVanishedChat } from './vanishedChat';
import { ActivityStrip } from './writing/activityStrip';
import { useThreadSend } from './writing/threadSend';
import { WritingArea } from './writing/writingArea';

interface ThreadProps {
  /** The parameters of the route. */
  route: Partial<Record<string, string>>;
  /** The space in which the conversation lies; null for the server's own choice. */
  spaceId: string | null;
  userId: string;
  /** Rises when the session gets another token. */
  sessionEpoch: number;
}

/** A conversation that is there sooner opens without a sign of waiting. */
const LOADING_MS = 400;

const NO_ROWS: readonly ThreadRow[] = [];

/** The places of the user's messages: the outbox lets go of those that it sees. */
const ownSeqs = (messages: readonly ThreadMessage[]) =>
  new Set(messages.flatMap(({ role, seq }) => (role === 'user' ? seq : [])));

const faceOf = <Face extends Omit<KnownBot, 'id'>>({ name, color, avatarSet }: Face) => ({
  name,
  color,
  avatarSet: avatarSet as Face['avatarSet'],
});

/** A conversation. Give it a key of its own for each chat and person. */
export function Thread({ route, spaceId, userId, sessionEpoch }: ThreadProps) {
  const { groupId, name, messageId } = route;
  const target = groupId ? { groupId } : { botId: route.botId };
  const { botId } = target;
  const readOnly = route.readOnly === '1';
  const { t } = useI18n();
  const { background, mutedForeground } = useMobileTokens();
  const focused = useIsFocused();
  const foreground = useAppForeground();
  const { columnWidth, columnPadding, bottom } = useColumn();
  const [dockHeight, setDockHeight] = useDockHeight();
  const [selecting, setSelecting] = useState<string>();
  const [quoting, setQuoting] = useState<ThreadMessage>();

  const [view, history] = useThreadSnapshot(target, spaceId);
  const { snapshot, pinned } = view;
  const [readView, read] = useThreadRead(history, { focused, readOnly });
  const [roster, bots] = useThreadBots(history);
  useVanishedChat(history, roster, focused);
  const me = useMe(focused);
  const attachments = useThreadAttachments(target, readOnly, me);
  const feedback = useThreadFeedback(
    conversationId(target),
    newClientId,
    snapshot && ownSeqs(snapshot.messages),
  );
  const { transcript, dismissChoice, expandPeerMarker } = useThreadTranscript(
    snapshot?.messages,
    Boolean(groupId),
  );
  const inboxBot = useInboxBot(botId);
  const inboxGroup = useInboxGroup(groupId);
  const archivedBot = useArchivedBot(botId);
  const facts = threadFacts({
    ...roster,
    target,
    name,
    view,
    hasFailed: feedback.error !== null,
    inboxBot: inboxBot ?? archivedBot,
    inboxGroup,
    t,
  });
  const { currentBot, titleBot, displayName, members, stripBot } = facts;

  const { latestArrival } = transcript;
  const [scrollState, scroll] = useThreadListScroll(
    history,
    latestThreadRowKey(
      latestArrival?.id,
      feedback.unsentSends.map(({ clientNonce }) => clientNonce),
      isOwnThreadMessage(latestArrival, userId),
    ),
  );
  const showLatest = () => showLatestThread(history, scroll);
  const visible = focused && foreground;
  const threadId = snapshot?.threadId ?? (route.threadId || currentBot?.threadId || undefined);
  useThreadFocus({ botId, spaceId, readOnly, visible, threadId });
  useEffect(() => {
    if (!visible) return;
    void bots.refresh();
    void read.markReadIfVisible();
  }, [visible, bots, read]);
  const { refresh, applyMessageJump } = useThreadSync({
    history,
    read,
    bots,
    messageId,
    visit: useRoute().params,
    readOnly,
    sessionEpoch,
    focused,
    foreground,
    runStatus: snapshot?.run?.status,
    setError: feedback.setError,
    onRefreshed: feedback.refreshed,
    expandPeerMarker,
  });
  const { loadingOlder, loadOlderMessages } = useThreadPaging(history, feedback.setError);
  const { composerRef, ...send } = useThreadSend({
    history,
    scroll,
    read,
    feedback,
    attachments,
    bots: roster.bots,
    readOnly,
    focused,
    refresh,
  });
  const creativeApps = useCreativeApps({
    bot: currentBot,
    spaceId,
    readOnly,
    attachments,
    insert: (prompt) =>
      insertIntoComposer(composerRef.current, composerDraftScope(userId, botId, groupId), prompt),
  });
  useThreadHeader({
    target,
    spaceId,
    readOnly,
    displayName,
    members,
    onCreativeApps: creativeApps.open,
    title: {
      bot: titleBot,
      status: facts.status,
      composing: botId !== undefined && facts.isComposing(botId),
      name: facts.titleName,
    },
  });
  const { normalizedRunError, ...runError } = useThreadRunError(snapshot?.run, botId, {
    modelsManaged: me?.modelsManaged === true,
  });

  const speak = useSpeakMessages({
    visibleMessages: transcript.visibleMessages,
    botId,
    spaceId,
    members,
    displayName,
    bots: roster.bots,
  });
  const actions = useLatestActions({
    reply: (message) => send.replyTo(message),
    quote: setQuoting,
    select: setSelecting,
    speak,
    react: send.react,
    markUnread: (message) => void read.markUnreadFrom(message),
    answer: send.answer,
    openBot: (id, botName) =>
      router.push({ pathname: '/thread', params: { botId: id, name: botName } }),
    openComputer: (id, botName) =>
      router.push({ pathname: '/computer', params: { botId: id, name: botName } }),
    previewFile: (artifactId) =>
      router.push({ pathname: '/artifact', params: { artifactId, exact: '1' } }),
    previewImage: (image) => router.push({ pathname: '/image', params: { ...image, ...target } }),
    openPeerChat: (peer) => {
      if (!botId) return;
      const peerBotColor = roster.bots.find(({ id }) => id === peer.peerBotId)?.color;
      const own = { botId, botName: displayName, botColor: currentBot?.color };
      router.push({ pathname: '/peer-chat', params: { ...own, peerBotColor, ...peer } });
    },
    jump: (id) => void applyMessageJump(transcript.foldedInto.get(id) ?? id).catch(() => {}),
    dismissChoice,
    helperToggle: (_measure, toggle) => toggle(),
    layout: () => {},
  } satisfies ThreadRowActions);
  const callBotId = useCallBotId();
  const userBubble = titleBot && chatUserBubbleColors(titleBot.color, titleBot.id);
  // Bots change with all that they do: messages only show who they are, and stay as they are drawn.
  const thread = useSameValue<MessageThread>({
    ...target,
    spaceId,
    botName: displayName,
    bots: roster.bots.map((bot) => ({ id: bot.id, ...faceOf(bot) })),
    members: members?.map((member) => ({ botId: member.botId, ...faceOf(member) })),
    showBotSenderName: transcript.showBotSenderName,
    readOnly,
    onCall: botId !== undefined && callBotId === botId,
    userBubble,
    columnWidth,
  });
  const rows = useThreadRows({
    snapshot,
    showingSaved: view.showingSaved,
    transcript,
    thread,
    userId,
    currentBot,
    currentBotStatus: facts.status,
    readSeq: readView.boundary?.seq,
    markedUnreadMessageId: readView.markedUnreadMessageId,
    t,
  });
  const isPlaced = useUnreadPlace({
    isUnread: !readOnly && (inboxBot ?? inboxGroup)?.unread === true,
    isKnown: readView.boundary !== undefined,
    hasMessages: snapshot !== undefined,
  });
  useAutoSpeakReply({
    bot: currentBot,
    spaceId,
    snapshot,
    showingSaved: view.showingSaved,
    visible,
  });
  useChatOnScreen();
  // The same object as long as no page changes: each word that streams would draw every card.
  const newestPages = useSameValue(newestPageCards(rows.map(({ message }) => message)));
  const endRunError = liveEndRunError(normalizedRunError, pinned);
  const answered = send.reply?.target;
  const replyAuthor =
    answered?.role === 'user'
      ? (channelMessageSender(answered.blocks) ?? t('You'))
      : (memberName(members, answered?.botId) ?? displayName);

  return (
    <KeyboardAvoidingView
      behavior="padding"
      automaticOffset
      style={[styles.fill, { backgroundColor: background }]}
    >
      <View style={styles.fill}>
        <NewestPageCards value={newestPages}>
          <ThreadMessageList
            history={history}
            pinned={pinned}
            scroll={scroll}
            scrollState={scrollState}
            rows={isPlaced ? rows : NO_ROWS}
            thread={thread}
            actions={actions}
            columnPadding={columnPadding}
            bottomInset={Math.max(dockHeight, readOnly ? bottom : 0)}
            loadEarlierControl={
              typeof snapshot?.olderCursor === 'number' ? (
                <LoadEarlierButton loading={loadingOlder} onPress={loadOlderMessages} />
              ) : null
            }
            failedSendBubbles={feedback.unsentSends.map((attempt) => (
              <FailedSendBubble
                key={attempt.clientNonce}
                attempt={attempt}
                onRetry={send.retry}
                onDelete={feedback.discard}
                needsModel={me?.needsModel}
                userBubble={userBubble}
              />
            ))}
            errorNotice={
              <ThreadErrorNotice
                summary={endRunError?.summary}
                resetAt={endRunError?.resetAt}
                onDetails={runError.hasDetails ? () => runError.setDetailsOpen(true) : undefined}
                action={endRunError && runError.runErrorAction}
              />
            }
            workingFooter={
              <ThreadWorkingFooter
                bots={facts.footerBots}
                label={facts.activityLine ?? t('Working…')}
                atBottom={!scrollState.detached}
              />
            }
            setError={feedback.setError}
            showLatest={showLatest}
          />
        </NewestPageCards>
        {!snapshot && !feedback.error && (
          <Animated.View entering={FadeIn.delay(LOADING_MS)} style={styles.loading}>
            <ActivityIndicator color={mutedForeground} />
          </Animated.View>
        )}
        <WritingArea
          target={target}
          userId={userId}
          me={me}
          readOnly={readOnly}
          facts={facts}
          roster={roster}
          spaceId={spaceId}
          attachments={attachments}
          composerRef={composerRef}
          send={send}
          replyAuthor={replyAuthor}
          columnPadding={columnPadding}
          notice={
            <ThreadFetchErrorNotice error={feedback.error} showingSaved={view.showingSaved} />
          }
          activityStrip={
            stripBot && (
              <ActivityStrip
                bot={stripBot}
                status={stripBot.status}
                composing={facts.isComposing(stripBot.id)}
                line={facts.activityLine}
              />
            )
          }
          onHeight={setDockHeight}
        />
      </View>
      {creativeApps.sheet}
      <SelectTextSheet text={selecting} onClose={() => setSelecting(undefined)} />
      <RunErrorSheet
        details={runError.detailsOpen ? runError.runError : undefined}
        action={runError.runErrorAction}
        onClose={() => runError.setDetailsOpen(false)}
      />
      {quoting && (
        <QuoteSheet
          message={quoting}
          onCancel={() => setQuoting(undefined)}
          onQuote={(quote) => {
            send.replyTo(quoting, quote);
            setQuoting(undefined);
          }}
        />
      )}
    </KeyboardAvoidingView>
  );
}

/** What a composer at rest takes, until the first one has been measured. */
let usualDockHeight = 152;

/** How much of the list the composer covers: known beforehand, or the messages would jump. */
function useDockHeight() {
  const [height, setHeight] = useState(usualDockHeight);
  const keepHeight = (measured: number) => {
    usualDockHeight = measured;
    setHeight(measured);
  };
  return [height, keepHeight] as const;
}

/** The column in which the messages stand, narrow enough to be read. */
function useColumn() {
  const { contentWidth } = useSplitView();
  const { left, right, bottom } = useSafeAreaInsets();
  const isBesideInbox = useContext(InboxBesideContext);
  const gutters = readableGutters(contentWidth, { left: isBesideInbox ? 0 : left, right });
  return {
    columnWidth: contentWidth - gutters.left - gutters.right,
    columnPadding: threadColumnPadding(gutters, I18nManager.isRTL),
    bottom,
  };
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  loading: { ...StyleSheet.absoluteFill, justifyContent: 'center', pointerEvents: 'none' },
});
