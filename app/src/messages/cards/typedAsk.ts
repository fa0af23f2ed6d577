import { isSecretAskBlock } from '@wemblix/client/approvals';
import type { AskOutcome } from '@wemblix/client/messages';
import { errorText } from '@wemblix/client/server';
import { useEffect, useRef, useState } from 'react';

import { useI18n } from '../../appearance/language';
import { showAlert } from '../../platform/alerts';
import { useBusyAction } from '../../ui/busyAction';
import type { CardProps, MessageAnswer } from '../messageProps';

/** A question that takes a typed answer, as far as it has come. */
export interface TypedAsk {
  /** Nothing is left to answer. */
  done: boolean;
  /** Stands in place of the answer while the user can give none. */
  waiting: string;
  dismissed: boolean;
  /** What was done here, which the card shows until the question itself tells. */
  outcome: AskOutcome | undefined;
  busy: boolean;
  error: string | undefined;
  send: (answer: MessageAnswer) => Promise<unknown>;
  dismiss: () => Promise<unknown>;
  /** Sends from a sheet, which tells a failure itself. */
  hand: (answer: MessageAnswer) => Promise<void>;
}

export function useTypedAsk(props: CardProps<'ask'>): TypedAsk {
  const { block, message, actions } = props;
  const { t } = useI18n();
  const { busy, error, run } = useBusyAction();
  const [outcome, setOutcome] = useState<AskOutcome>();
  const failed = t('Could not send answer');
  const isSecret = isSecretAskBlock(block);
  const isAnswered = block.status === 'answered';
  const done = isAnswered || outcome !== undefined;
  const showsErrors = useRef(false);
  useEffect(() => {
    showsErrors.current = !done;
    return () => {
      showsErrors.current = false;
    };
  }, [done]);

  const hand = async (answer: MessageAnswer) => {
    try {
      await actions.answer(message, answer);
    } catch (failure) {
      // Whoever has left by now still has to hear of it, and so does who was not the first.
      const reason = isSecret ? undefined : errorText(failure);
      if (!showsErrors.current) void showAlert(failed, reason);
      throw failure;
    }
    if (answer.dismiss) setOutcome('dismissed');
    else if (isSecret) setOutcome(answer.remember === false ? 'answeredWithoutSaving' : 'answered');
  };
  const send = (answer: MessageAnswer) =>
    run(
      () =>
        hand(answer).catch((failure) => {
          // The server may quote what it refuses.
          throw isSecret ? new Error(failed) : failure;
        }),
      failed,
    );
  return {
    done,
    waiting: t(props.isAwaited ? 'Waiting for this bot’s response.' : 'No longer active'),
    dismissed: isAnswered ? block.dismissed === true : outcome === 'dismissed',
    outcome: isAnswered ? undefined : outcome,
    busy,
    // What failed here may have been answered elsewhere since.
    error: done ? undefined : error,
    send,
    dismiss: () => send({ answer: '', dismiss: true }),
    hand,
  };
}
