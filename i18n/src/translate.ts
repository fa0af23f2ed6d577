import { fillMessage } from '@wemblix/schema/shared';
import { htmlLangForLocale, type UiLocale } from './locales';
import type { PeerMessageForms, UiMessageDictionary } from './messages/dictionary';
import type { MessageKey } from './messages/keys';
import { type Language, languages } from './messages/languages';

export type TranslationParams = Readonly<Record<string, string | number>>;

const loaded = new Map<UiLocale, Language>();
const listeners = new Set<() => void>();
let activeLocale: UiLocale = 'en';

/** Loads the texts of a language. Must complete before the language is activated. */
export async function loadUiMessages(locale: UiLocale): Promise<void> {
  if (locale !== 'en' && !loaded.has(locale)) loaded.set(locale, await languages[locale]());
}

export const getActiveUiLocale = (): UiLocale => activeLocale;

/** Switches the language and notifies all listeners synchronously. */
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

/** The texts that `t` accepts. For any other text, the type error says what to do. */
type Checked<Text extends string> = Text extends MessageKey
  ? Text
  : string extends Text
    ? 'Type this text as MessageKey. If it comes from the server, pass it through runtimeText().'
    : 'Add this text to i18n/src/messages/keys.ts and to every dictionary next to it.';

/**
 * Translates a text to the active language. Call it while rendering: a stored result doesn't follow
 * a change of language.
 */
export const t = <Text extends string>(key: Checked<Text>, params?: TranslationParams): string =>
  translate(loaded.get(activeLocale)?.[0], key, params);

/** Type of a `t` that is passed as an argument. */
export type Translate = (key: MessageKey, params?: TranslationParams) => string;

/**
 * For texts that are only known at runtime, such as those from the server. `t` returns them unchanged
 * if they have no translation.
 */
export const runtimeText = (text: string): MessageKey => text as MessageKey;

export const activePeerMessageForms = (): PeerMessageForms => loaded.get(activeLocale)?.[1] ?? {};

/** The locale for formatting dates, times and numbers. */
export const dateLocaleForUi = (locale: string = activeLocale): string =>
  locale === 'en' ? 'en-US' : htmlLangForLocale(locale);
