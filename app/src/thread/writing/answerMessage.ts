import { openAskCount } from '@wemblix/client/messages';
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
 * question turns out to be answered.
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
  const request = history.rpc('threads/answer', {
    ...history.target,
    runId,
    messageId,
    ...answer,
    // The server takes none with a dismissal.
    ...(!answer.dismiss && { clientNonce: context.nonceOf(message, answer) }),
  });
  const reply = await request.catch(async (error: unknown) => {
    // Only the reply may be lost, or somebody else was quicker.
    const current = await context.reload(message);
    if (!current || openAskCount(current) >= openAskCount(message)) throw error;
  });
  if (!reply || !history.isOpen()) return;
  context.refreshQuietly();
  const { nextAction } = reply;
  if (nextAction?.type !== 'takeover') return;
  const { botId, recoveryId, computerId, runId: waitingRunId } = nextAction;
  const name = context.nameOf(botId) ?? '';
  router.navigate({
    pathname: '/computer',
    params: { botId, name, takeover: recoveryId, computerId, runId: waitingRunId },
  });
}
