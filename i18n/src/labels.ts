import type { UiLocale } from './locales';
import type { MessageKey } from './messages/keys';
import { type PluralCategory, polishPluralCategory, russianPluralCategory } from './plurals';
import { activePeerMessageForms, getActiveUiLocale, t } from './translate';

/** Generic nouns for things without a displayable name. */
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

/**
 * Translations for languages in which the English word has several, and `t` returns another one.
 */
type Words = Partial<Record<UiLocale, string>> & { en: MessageKey };

const WORDS = {
  nameOfPerson: { en: 'Name', pl: 'Imię i nazwisko', 'zh-CN': '姓名', 'zh-TW': '姓名' },
  nameOfThing: { en: 'Name', ru: 'Название' },
  newRequests: { en: 'New', 'zh-CN': '新请求', 'zh-TW': '新請求' },
} satisfies Record<string, Words>;

/**
 * Translates a word by its meaning, where English has one word and another language has several.
 */
export function wordFor(meaning: keyof typeof WORDS, locale: UiLocale): string {
  const words: Words = WORDS[meaning];
  return words[locale] ?? t(words.en);
}

function pluralCategory(count: number): PluralCategory {
  const locale = getActiveUiLocale();
  if (locale === 'pl') return polishPluralCategory(count);
  return locale === 'ru' ? russianPluralCategory(count) : 'other';
}

/** Describes messages exchanged between bots, such as "5 messages with Ada". */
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
