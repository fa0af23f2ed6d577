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
  /** In reading order. Android silently drops any button after the third. */
  buttons:
    | readonly [AlertButton<Answer>]
    | readonly [AlertButton<Answer>, AlertButton<Answer>]
    | readonly [AlertButton<Answer>, AlertButton<Answer>, AlertButton<Answer>];
  /** False if only a button can close the alert, not a tap outside or the back button. */
  dismissible?: boolean;
}

// On Android, a second alert replaces the first one, whose promise would never resolve.
const oneAtATime = createSerialQueue(Number.POSITIVE_INFINITY);

let latestAnswer: Promise<unknown> | undefined;

/** The answer to the latest question, which may still be open. Alerts with a single button ask nothing. */
export const getLatestAnswer = () => latestAnswer;

/**
 * Shows an alert after all earlier ones are closed. Resolves to the value of the pressed button. A
 * dismissal counts as the cancel button, or resolves to null without one.
 */
export function askInAlert<Answer>(question: AlertQuestion<Answer>): Promise<Answer | null> {
  const answer = oneAtATime(async () => {
    for (;;) {
      await whenInForeground();
      const pressed = await presentAlert(question);
      if (pressed !== null) return question.buttons[pressed]!.answer;
      if (question.dismissible !== false) return cancelAnswer(question);
      // The system closed a non-dismissible alert: show it again.
    }
  });
  if (question.buttons.length > 1) latestAnswer = answer;
  return answer;
}

const cancelAnswer = <Answer>({ buttons }: AlertQuestion<Answer>): Answer | null =>
  buttons.find((button) => button.style === 'cancel')?.answer ?? null;

/** Resolves once the alert is closed. */
export async function showAlert(title: string, message?: string): Promise<void> {
  await askInAlert({ title, message, buttons: [{ text: 'OK', answer: null }] });
}

export interface Confirmation {
  title: string;
  message?: string;
  confirm: string;
  /** Defaults to "Cancel". */
  cancel?: string;
  destructive?: boolean;
}

/** Resolves to true only if the confirming button is pressed. */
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
