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
  /** The message as the server has it now. */
  reload: (message: ThreadMessage) => Promise<ThreadMessage | undefined>;
  /** An answer that is tried again has the same. */
  nonceOf: (message: ThreadMessage, answer: MessageAnswer) => string;
  nameOf: (botId: string) => string | undefined;
}

/**
 * Answers what a bot has asked. Fails with the error of the request, for the card to show, unless the
 * question turns out to be answered in just that way.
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
  // The server takes no nonce with a dismissal.
  const clientNonce = answer.dismiss ? undefined : context.nonceOf(message, answer);
  const input = { ...history.target, runId, messageId, ...answer, clientNonce };
  const send = async () => (await history.rpc('threads/answer', input)).nextAction;
  const next = await send().then(
    (nextAction) => {
      if (history.isOpen()) context.refreshQuietly();
      return nextAction;
    },
    async (error: unknown) => {
      // Only the reply may be lost, or somebody else was quicker.
      const current = await context.reload(message);
      const ask = current && askAnsweredSince(message, current);
      if (!ask || !isAnsweredAs(ask, answer)) throw error;
      // The reply may lead to the computer: under the same name the server gives it once more.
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

/** Where the run waits for its user at the computer: that screen then tells the rest. */
function takeoverOf(
  { latest }: AnswerContext['history'],
  runId: string,
): (Pick<NextAction, 'type' | 'botId'> & Partial<NextAction>) | undefined {
  const run = runsOf(latest()).find(({ id }) => id === runId);
  return run?.status === 'waiting_takeover' ? { type: 'takeover', botId: run.botId } : undefined;
}
