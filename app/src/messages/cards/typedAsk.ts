import { isSecretAskBlock } from '@wemblix/client/approvals';
import type { AskOutcome } from '@wemblix/client/messages';
import { useEffect, useRef, useState } from 'react';

import { useI18n } from '../../appearance/language';
import { showAlert } from '../../platform/alerts';
import { useBusyAction } from '../../ui/busyAction';
import type { CardProps, MessageAnswer } from '../messageProps';

/** A question that takes a typed answer, as far as it has come. */
export interface TypedAsk {
  /** Nothing is left to answer. */
  done: boolean;
  dismissed: boolean;
  /** What was done here, which the card shows at once. */
  outcome: AskOutcome | undefined;
  busy: boolean;
  error: string | undefined;
  send: (answer: MessageAnswer) => Promise<void>;
  dismiss: () => Promise<void>;
  /** Sends from a sheet, which tells a failure itself. */
  hand: (answer: MessageAnswer) => Promise<void>;
}

export function useTypedAsk({ block, message, actions }: CardProps<'ask'>): TypedAsk {
  const { t } = useI18n();
  const { busy, error, run } = useBusyAction();
  const [outcome, setOutcome] = useState<AskOutcome>();
  const failed = t('Could not send answer');
  const isSecret = isSecretAskBlock(block);
  const isOnScreen = useRef(false);
  useEffect(() => {
    isOnScreen.current = true;
    return () => {
      isOnScreen.current = false;
    };
  }, []);

  const hand = async (answer: MessageAnswer) => {
    await actions.answer(message, answer);
    if (answer.dismiss) setOutcome('dismissed');
    else if (isSecret) setOutcome(answer.remember === false ? 'answeredWithoutSaving' : 'answered');
  };
  const send = (answer: MessageAnswer) =>
    run(async () => {
      try {
        await hand(answer);
      } catch (failure) {
        // Whoever has left by now still has to hear of it.
        if (!isOnScreen.current) void showAlert(failed);
        // The server may quote what it refuses.
        throw isSecret ? new Error(failed) : failure;
      }
    }, failed);
  const done = outcome !== undefined || block.status === 'answered';
  return {
    done,
    dismissed: outcome === 'dismissed' || block.dismissed === true,
    outcome,
    busy,
    // What failed here may have been answered elsewhere since.
    error: done ? undefined : error,
    send,
    dismiss: () => send({ answer: '', dismiss: true }),
    hand,
  };
}
