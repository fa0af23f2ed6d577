import { askAnsweredSince, isAnsweredAs } from '@wemblix/client/messages';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { router } from 'expo-router';

import type { MessageAnswer } from '../../messages/messageProps';
import type { ThreadHistory } from '../history/threadHistory';

interface AnswerContext {
  history: Pick<ThreadHistory, 'target' | 'rpc' | 'isOpen'>;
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
      return undefined;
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
