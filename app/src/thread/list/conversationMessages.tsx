/*
 * Assembles the message list of an open conversation. Hooks turn the conversation and its facts
 * into rows, row actions and a run error, and `ThreadMessageList` receives them as props or
 * finished elements. The sheets of the row actions and the run error are rendered beside the list,
 * not inside it.
 */
import { newestPageCards } from '@wemblix/client/pages';
import type { Me } from '@wemblix/schema/account';
import type { ComponentProps } from 'react';

import { useI18n } from '../../appearance/language';
import { FailedSendBubble } from '../../messages/failedSendBubble';
import { NewestPageCards } from '../../pages/pageCard';
import type { OpenConversation } from '../history/openConversation';
import { useRunErrorNotice } from '../latestRunError';
import { useSameValue } from '../sameValue';
import type { ThreadFacts } from '../threadFacts';
import type { ThreadSend } from '../writing/threadSend';
import { useConversationRows } from './conversationRows';
import { LoadEarlierButton } from './listControls';
import { useRowActions } from './rowActions';
import { ThreadMessageList } from './threadMessageList';
import { ThreadWorkingFooter } from './workingFooter';

/**
 * The two layout props take their types from `ThreadMessageList`, which receives them unchanged.
 */
interface ConversationMessagesProps
  extends Pick<ComponentProps<typeof ThreadMessageList>, 'columnPadding' | 'bottomInset'> {
  conversation: OpenConversation;
  facts: ThreadFacts;
  /**
   * May be null: failed sends then get an undefined `needsModel`, and the run error counts the
   * models as not managed.
   */
  me: Me | null;
  send: Pick<ThreadSend, 'replyTo' | 'react' | 'answer' | 'reload' | 'retry'>;
  /**
   * Becomes part of the `thread` object that all rows share, so a new width reaches every row.
   */
  columnWidth: number;
}

/** The message list, followed by unsent messages, the run error and the working bots. */
export function ConversationMessages(props: ConversationMessagesProps) {
  const { conversation, facts, me, send, columnWidth } = props;
  const { history, view, feedback, scroll, scrollState, paging } = conversation;
  const { snapshot, pinned } = view;
  const { t } = useI18n();
  // `rows` can be empty although messages are loaded, because they are held back until the unread
  // place is settled, unless the view is pinned. `newestPages` below is then built from no
  // messages too.
  const { thread, rows } = useConversationRows(conversation, facts, columnWidth);
  const { actions, sheets } = useRowActions(conversation, facts, send);
  const runError = useRunErrorNotice(view, conversation.target.botId, me);
  // A new object would rerender all cards whenever streamed text arrives.
  const newestPages = useSameValue(newestPageCards(rows.map(({ message }) => message)));
  // The button for earlier messages needs a numeric cursor, so a cursor of 0 shows it too, which a
  // check for truthiness would miss. The label of the working bots falls back to the translated
  // text only if `activityLine` is null or undefined.
  return (
    <>
      <NewestPageCards value={newestPages}>
        <ThreadMessageList
          history={history}
          pinned={pinned}
          scroll={scroll}
          scrollState={scrollState}
          rows={rows}
          thread={thread}
          actions={actions}
          columnPadding={props.columnPadding}
          bottomInset={props.bottomInset}
          loadEarlierControl={
            typeof snapshot?.olderCursor === 'number' ? (
              <LoadEarlierButton loading={paging.loadingOlder} onPress={paging.loadOlderMessages} />
            ) : null
          }
          failedSendBubbles={feedback.unsentSends.map((attempt) => (
            <FailedSendBubble
              key={attempt.clientNonce}
              attempt={attempt}
              onRetry={send.retry}
              onDelete={feedback.discard}
              needsModel={me?.needsModel}
              userBubble={thread.userBubble}
            />
          ))}
          errorNotice={runError.notice}
          workingFooter={
            <ThreadWorkingFooter
              bots={facts.footerBots}
              label={facts.activityLine ?? t('Working…')}
              atBottom={!scrollState.detached}
            />
          }
          setError={feedback.setError}
          showLatest={conversation.showLatest}
        />
      </NewestPageCards>
      {sheets}
      {runError.sheet}
    </>
  );
}
