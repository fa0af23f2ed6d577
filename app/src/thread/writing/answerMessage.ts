import type { ThreadMessage } from '@wemblix/schema/thread';
import { router } from 'expo-router';

import type { MessageAnswer } from '../../messages/messageProps';
import type { ThreadHistory } from '../history/threadHistory';

interface AnswerContext extends Pick<ThreadHistory, 'target' | 'rpc'> {
  readOnly: boolean;
  markCaughtUp: () => void;
  refresh: () => Promise<unknown>;
  /** False once the user has left the conversation. */
  isOpen: () => boolean;
  nameOf: (botId: string) => string | undefined;
}

/** Answers what a bot has asked. Fails with the error of the request, for the card to show. */
export async function answerThreadMessage(
  context: AnswerContext,
  { id: messageId, runId }: ThreadMessage,
  answer: MessageAnswer,
): Promise<void> {
  const { target, readOnly, isOpen } = context;
  if (readOnly || !runId) return;
  context.markCaughtUp();
  const { nextAction } = await context.rpc('threads/answer', {
    ...target,
    runId,
    messageId,
    ...answer,
  });
  if (!isOpen()) return;
  context.refresh().catch(() => {});
  if (nextAction?.type !== 'takeover') return;
  const { botId, recoveryId, computerId, runId: waitingRunId } = nextAction;
  const name = context.nameOf(botId) ?? '';
  router.push({
    pathname: '/computer',
    params: { botId, name, takeover: recoveryId, computerId, runId: waitingRunId },
  });
}
