import { fillMessage } from '@wemblix/schema/shared';
import { htmlLangForLocale, type UiLocale } from './locales';
import type { PeerMessageForms, UiMessageDictionary } from './messages/dictionary';
import type { MessageKey } from './messages/keys';
import { type Language, languages } from './messages/languages';

export type TranslationParams = Readonly<Record<string, string | number>>;

const loaded = new Map<UiLocale, Language>();
const listeners = new Set<() => void>();
let activeLocale: UiLocale = 'en';

/** Loads the texts of a language. Wait for it before making that language the active one. */
export async function loadUiMessages(locale: UiLocale): Promise<void> {
  if (locale !== 'en' && !loaded.has(locale)) loaded.set(locale, await languages[locale]());
}

export const getActiveUiLocale = (): UiLocale => activeLocale;

/** Switches every text and tells every listener before it returns. */
export function activateUiLocale(locale: UiLocale): UiLocale {
  activeLocale = locale;
  for (const listener of listeners) listener();
  return locale;
}

export function subscribeI18n(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function translate(
  dictionary: UiMessageDictionary | undefined,
  key: string,
  params?: TranslationParams,
): string {
  const translated = dictionary && Object.hasOwn(dictionary, key) ? dictionary[key] : undefined;
  return fillMessage(translated ?? key, params);
}

/** A text written in the code has to be one of the keys; one that is known only at run time may be any. */
type Text<Key extends string> = string extends Key ? Key : MessageKey;

/**
 * The text in the active language. Call it where the text is shown: a text that is kept stays in
 * the language of the moment.
 */
export const t = <Key extends string>(key: Key & Text<Key>, params?: TranslationParams): string =>
  translate(loaded.get(activeLocale)?.[0], key, params);

export const activePeerMessageForms = (): PeerMessageForms => loaded.get(activeLocale)?.[1] ?? {};

/** The locale in which dates, times and numbers are written. */
export const dateLocaleForUi = (locale: string = activeLocale): string =>
  locale === 'en' ? 'en-US' : htmlLangForLocale(locale);
