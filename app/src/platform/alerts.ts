import { createSerialQueue } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';

import { presentAlert } from './alertDialog';
import { whenInForeground } from './appForeground';

export interface AlertButton<Answer> {
  text: string;
  answer: Answer;
  style?: 'cancel' | 'destructive';
}

export interface AlertQuestion<Answer> {
  title: string;
  message?: string;
  /** In reading order. Android has room for three and drops any more without a word. */
  buttons:
    | readonly [AlertButton<Answer>]
    | readonly [AlertButton<Answer>, AlertButton<Answer>]
    | readonly [AlertButton<Answer>, AlertButton<Answer>, AlertButton<Answer>];
  /** False when only a button may end it; else a tap outside or the way back does too. */
  dismissible?: boolean;
}

// A second alert would take the first one away unanswered, and whoever asked would wait for ever.
const oneAtATime = createSerialQueue(Number.POSITIVE_INFINITY);

/**
 * Asks once every earlier alert is answered. A dismissal counts as the cancel button; without one
 * it gives null.
 */
export const askInAlert = <Answer>(question: AlertQuestion<Answer>): Promise<Answer | null> =>
  oneAtATime(async () => {
    for (;;) {
      await whenInForeground();
      const pressed = await presentAlert(question);
      if (pressed !== null) return question.buttons[pressed]!.answer;
      if (question.dismissible !== false) return cancelAnswer(question);
      // The system took away an alert that has to be answered: it comes again.
    }
  });

const cancelAnswer = <Answer>({ buttons }: AlertQuestion<Answer>): Answer | null =>
  buttons.find((button) => button.style === 'cancel')?.answer ?? null;

/** Tells something; resolves when it was read. */
export async function showAlert(title: string, message?: string): Promise<void> {
  await askInAlert({ title, message, buttons: [{ text: 'OK', answer: null }] });
}

export interface Confirmation {
  title: string;
  message?: string;
  /** The button that says yes, named for what it does. */
  confirm: string;
  /** "Cancel" where nothing is said. */
  cancel?: string;
  destructive?: boolean;
}

/** True only for a press on the confirming button. */
export async function confirmInAlert(confirmation: Confirmation): Promise<boolean> {
  const { title, message, confirm, cancel = t('Cancel'), destructive } = confirmation;
  const answer = await askInAlert({
    title,
    message,
    buttons: [
      { text: cancel, answer: false, style: 'cancel' },
      { text: confirm, answer: true, style: destructive ? 'destructive' : undefined },
    ],
  });
  return answer === true;
}
