import { errorText } from '@wemblix/client/server';
import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';
import { useState } from 'react';

import { useI18n } from '../../appearance/language';
import { showAlert } from '../../platform/alerts';
import { useBusyAction } from '../../ui/busyAction';
import type { CardProps } from '../messageProps';

interface CardAction {
  busy: boolean;
  /** Which of the card's buttons set off what runs, where they were told apart. */
  running: string | undefined;
  /** Runs the task unless one still runs. */
  run: (task: () => Promise<unknown>, button?: string) => void;
}

/**
 * One press in a card, one request. A failure comes in an alert that begins with the title, the name
 * of what failed; without one the error itself has to say it.
 */
export function useCardAction(failureTitle?: string): CardAction {
  const { t } = useI18n();
  const { busy, run } = useBusyAction();
  const [button, setButton] = useState<string>();
  const tell = (failure: unknown) =>
    failureTitle
      ? showAlert(failureTitle, errorText(failure, t('Please try again.')))
      : showAlert(errorText(failure));
  return {
    busy,
    running: busy ? button : undefined,
    run(task, pressed) {
      void run(() => {
        setButton(pressed);
        return task().catch((failure) => void tell(failure));
      });
    },
  };
}

/**
 * Waits for what a card has asked of the server. Where that fails, only the reply may be lost, or
 * somebody else was quicker: if the message says by now that it is done, nothing has failed.
 */
export async function settle<Kind extends MessageBlock['kind']>(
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
