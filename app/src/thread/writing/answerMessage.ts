import { askAnsweredSince, isAnsweredAs } from '@wemblix/client/messages';
import type { ProcedureReply } from '@wemblix/schema/contract';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { router } from 'expo-router';

import type { MessageAnswer } from '../../messages/messageProps';
import type { ThreadHistory } from '../history/threadHistory';
import { runsOf } from '../threadFacts';

interface AnswerContext {
  history: Pick<ThreadHistory, 'target' | 'rpc' | 'isOpen' | 'latest'>;
  readOnly: boolean;
  markCaughtUp: () => void;
  refreshQuietly: () => void;
  /** Refetches the message. */
  reload: (message: ThreadMessage) => Promise<ThreadMessage | undefined>;
  /** Returns the same nonce for a retry of the same answer. */
  nonceOf: (message: ThreadMessage, answer: MessageAnswer) => string;
  nameOf: (botId: string) => string | undefined;
}

/**
 * Answers a question of a bot. Rejects if the request fails, unless the question turns out to have
 * been answered the same way.
 */
export async function answerThreadMessage(
  context: AnswerContext,
  message: ThreadMessage,
  answer: MessageAnswer,
): Promise<void> {
  const { history } = context;
  const { id: messageId, runId } = message;
  if (context.readOnly || !runId) return;
  context.markCaughtUp();
  // The server accepts no nonce for dismissals.
  const clientNonce = answer.dismiss ? undefined : context.nonceOf(message, answer);
  const input = { ...history.target, runId, messageId, ...answer, clientNonce };
  const send = async () => (await history.rpc('threads/answer', input)).nextAction;
  const next = await send().then(
    (nextAction) => {
      if (history.isOpen()) context.refreshQuietly();
      return nextAction;
    },
    async (error: unknown) => {
      // Either the response was lost, or the question was answered on another device.
      const current = await context.reload(message);
      const ask = current && askAnsweredSince(message, current);
      if (!ask || !isAnsweredAs(ask, answer)) throw error;
      // The response may have contained the next action. A retry with the same nonce returns it.
      if (!ask.loginRecovery) return undefined;
      return send().catch(async () => {
        await context.reload(message);
        return takeoverOf(history, runId);
      });
    },
  );
  if (next?.type !== 'takeover' || !history.isOpen()) return;
  const { botId, recoveryId, computerId, runId: waitingRunId } = next;
  const name = context.nameOf(botId) ?? '';
  router.navigate({
    pathname: '/computer',
    params: { botId, name, takeover: recoveryId, computerId, runId: waitingRunId },
  });
}

type NextAction = NonNullable<ProcedureReply<'threads/answer'>['nextAction']>;

/** Derives the next action from the run. The computer screen loads the missing fields. */
function takeoverOf(
  { latest }: AnswerContext['history'],
  runId: string,
): (Pick<NextAction, 'type' | 'botId'> & Partial<NextAction>) | undefined {
  const run = runsOf(latest()).find(({ id }) => id === runId);
  return run?.status === 'waiting_takeover' ? { type: 'takeover', botId: run.botId } : undefined;
}
