import { createSerialQueue } from '@wemblix/client/state';
import {
  activateUiLocale,
  getActiveUiLocale,
  htmlLangForLocale,
  loadUiMessages,
  resolveUiLocale,
  subscribeI18n,
  t,
  UI_LOCALE_STORAGE_KEY,
  type UiLocale,
} from '@wemblix/i18n';
import { getLocales } from 'expo-localization';
import { useSyncExternalStore } from 'react';

import { readStored, writeStored } from '../platform/secureStore';
import { applyMobileUiDirection } from './uiDirection';

type Translate = typeof t;

// A translator for each language: a compiled component keeps the texts that it drew until a value
// that it read changes, and `t` itself never does.
const translators = new Map<UiLocale, Translate>();

function translatorFor(locale: UiLocale): Translate {
  let translator = translators.get(locale);
  if (!translator) {
    translator = (key, params) => t(key, params);
    translators.set(locale, translator);
  }
  return translator;
}

/** The language of a component's texts. While drawing, take `t` from here and not from the package. */
export function useI18n(): { locale: UiLocale; t: Translate } {
  const locale = useSyncExternalStore(subscribeI18n, getActiveUiLocale);
  return { locale, t: translatorFor(locale) };
}

/** The tag of the language that the device's user reads. */
export const deviceLanguage = (): string | undefined =>
  getLocales()[0]?.languageTag || new Intl.DateTimeFormat().resolvedOptions().locale || undefined;

function activate(locale: UiLocale): UiLocale {
  activateUiLocale(locale);
  applyMobileUiDirection(htmlLangForLocale(locale));
  return locale;
}

/** Starts in the language chosen earlier, else in the device's, else in English. */
export async function bootstrapI18n(): Promise<UiLocale> {
  const stored = await readStored(UI_LOCALE_STORAGE_KEY).catch(() => null);
  const locale = resolveUiLocale({ stored, deviceLanguage: deviceLanguage() });
  // Without its texts the app still starts, in English.
  await loadUiMessages(locale).catch(() => {});
  return activate(locale);
}

const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

/** Fails, and changes nothing, when the texts of the language can't be loaded. */
export const setUiLocale = (locale: UiLocale): Promise<UiLocale> =>
  inTurn(async () => {
    await loadUiMessages(locale);
    await persistUiLocale(locale);
    return activate(locale);
  });

/** A choice that can't be stored holds until the app ends. */
const persistUiLocale = (locale: UiLocale): Promise<void> =>
  writeStored(UI_LOCALE_STORAGE_KEY, locale).catch(() => {});
