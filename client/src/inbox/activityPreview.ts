/*
 * Builds the one-line description of a run, either from the prompt or from the message of another
 * bot. Every fixed phrase goes through t, and names and texts are inserted as parameters.
 */
import type { t as translate } from '@wemblix/i18n';
import type { RunActivityRow } from '@wemblix/schema/routines';
import { presentChoicePrompt } from '../messages';

/** What a run is about: the prompt of the user, or the message of another bot. */
export function activityPreview(
  run: Pick<RunActivityRow, 'trigger' | 'promptSnippet' | 'agentMessage'>,
  t: typeof translate,
): string {
  const { trigger, promptSnippet, agentMessage } = run;
  // A bot message without its details falls back to the prompt.
  if (trigger !== 'bot_message' || !agentMessage)
    return presentChoicePrompt(promptSnippet, (choice) =>
      choice ? t('Selected {choice}', { choice }) : t('Selected a choice'),
    );
  if (agentMessage.kind === 'unknown') return t('Message from another agent');
  const { kind, fromBotName, text } = agentMessage;
  // A name of nothing but spaces counts as missing.
  const name = fromBotName.trim() || t('Another agent');
  if (kind === 'update')
    return text
      ? t('Update from {name}: {text}', { name, text })
      : t('Update from {name}', { name });
  return text ? t('{name} asked: {text}', { name, text }) : t('{name} asked', { name });
}
