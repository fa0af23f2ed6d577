import { type PluralCategory, polishPluralCategory, russianPluralCategory } from './plurals';
import { activePeerMessageForms, getActiveUiLocale, t } from './translate';

/** Plain nouns for things that have no name fit to be shown. */
export interface IdentityLabels {
  bot: string;
  group: string;
  space: string;
  chats: string;
  routine: string;
  member: string;
  subagent: string;
  owner: string;
}

export const identityLabels = (): IdentityLabels => ({
  bot: t('Bot'),
  group: t('Group'),
  space: t('Space'),
  chats: t('Chats'),
  routine: t('Routine'),
  member: t('Member'),
  subagent: t('subagent'),
  owner: t('Owner'),
});

function pluralCategory(count: number): PluralCategory {
  const locale = getActiveUiLocale();
  if (locale === 'pl') return polishPluralCategory(count);
  return locale === 'ru' ? russianPluralCategory(count) : 'other';
}

/** Sums up the messages that a bot exchanged with another one: "5 messages with Ada". */
export function peerExchangeLabel(
  count: number,
  direction: 'sent' | 'received',
  peer: string,
): string {
  if (count === 1)
    return direction === 'sent'
      ? t('Messaged {peer}', { peer })
      : t('Message from {peer}', { peer });
  const forms = activePeerMessageForms();
  const form = forms[pluralCategory(count)] ?? forms.other ?? '{count} messages with {peer}';
  return form.replace('{count}', String(count)).replace('{peer}', () => peer);
}
