import { isSecretAskBlock } from '@wemblix/client/approvals';
import type { AskOutcome } from '@wemblix/client/messages';
import { errorText } from '@wemblix/client/server';
import { useEffect, useRef, useState } from 'react';

import { useI18n } from '../../appearance/language';
import { showAlert } from '../../platform/alerts';
import { useBusyAction } from '../../ui/busyAction';
import type { CardProps, MessageAnswer } from '../messageProps';

/** State of a question that is answered with a text or a secret. */
export interface TypedAsk {
  /** Answered or dismissed. */
  done: boolean;
  /** Shown in place of the answer field while the question can't be answered. Blank until loaded. */
  waiting: string;
  dismissed: boolean;
  /** The local outcome, until the question itself contains it. */
  outcome: AskOutcome | undefined;
  busy: boolean;
  error: string | undefined;
  send: (answer: MessageAnswer) => Promise<unknown>;
  dismiss: () => Promise<unknown>;
  /** Sends an answer from a sheet, which shows errors while the question is unanswered. */
  submit: (answer: MessageAnswer) => Promise<void>;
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
  const hidesErrors = useRef(false);
  useEffect(() => {
    hidesErrors.current = done;
    return () => {
      hidesErrors.current = false;
    };
  }, [done]);

  const submit = async (answer: MessageAnswer) => {
    try {
      await actions.answer(message, answer);
    } catch (failure) {
      if (!hidesErrors.current) throw failure;
      // The question was answered elsewhere, which also closes the sheet.
      void showAlert(failed, isSecret ? undefined : errorText(failure));
      return;
    }
    if (answer.dismiss) setOutcome('dismissed');
    else if (isSecret) setOutcome(answer.remember === false ? 'answeredWithoutSaving' : 'answered');
  };
  const send = (answer: MessageAnswer) =>
    run(
      () =>
        submit(answer).catch((failure) => {
          // The server's message may contain the rejected secret.
          throw isSecret ? new Error(failed) : failure;
        }),
      failed,
    );
  return {
    done,
    waiting:
      props.canAnswer === undefined
        ? ' '
        : t(props.isAwaited ? 'Waiting for this bot’s response.' : 'No longer active'),
    dismissed: isAnswered ? block.dismissed === true : outcome === 'dismissed',
    outcome: isAnswered ? undefined : outcome,
    busy,
    // After an error, the question may have been answered elsewhere.
    error: done ? undefined : error,
    send,
    dismiss: () => send({ answer: '', dismiss: true }),
    submit,
  };
}
