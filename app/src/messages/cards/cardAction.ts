import { captureSession, errorText } from '@wemblix/client/server';
import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';
import { useState } from 'react';

import { useI18n } from '../../appearance/language';
import { showAlert } from '../../platform/alerts';
import { useBusyAction } from '../../ui/busyAction';
import type { CardProps } from '../messageProps';

interface CardAction {
  busy: boolean;
  /** The button that started the running task, if `run` was called with one. */
  running: string | undefined;
  /** Runs the task, unless another one is running. */
  run: (task: () => Promise<unknown>, button?: string) => void;
}

/**
 * Runs one request at a time for a card. Shows errors in an alert with `failureTitle`; without it,
 * the error text itself is the title.
 */
export function useCardAction(failureTitle?: string): CardAction {
  const { t } = useI18n();
  const { busy, run } = useBusyAction();
  const [button, setButton] = useState<string>();
  const showError = (failure: unknown) =>
    failureTitle
      ? showAlert(failureTitle, errorText(failure, t('Please try again.')))
      : showAlert(errorText(failure));
  return {
    busy,
    running: busy ? button : undefined,
    run(task, pressed) {
      void run(() => {
        setButton(pressed);
        const isSameSession = captureSession();
        return task().catch((failure) => {
          if (isSameSession()) void showError(failure);
        });
      });
    },
  };
}

/**
 * Waits for a request of a card. If it fails, reloads the message: the response may be lost, or
 * another client may have been faster. Rejects only if the reloaded block isn't done.
 */
export async function awaitChange<Kind extends MessageBlock['kind']>(
  { block, message, actions }: CardProps<Kind>,
  request: Promise<unknown>,
  isDone: (now: BlockOfKind<Kind>) => boolean,
): Promise<void> {
  await request.catch(async (failure) => {
    const current = await actions.reload(message);
    const isOfKind = (now: MessageBlock): now is BlockOfKind<Kind> => now.kind === block.kind;
    if (!current?.blocks.filter(isOfKind).some(isDone)) throw failure;
  });
}
