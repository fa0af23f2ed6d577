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

// One function per language: React Compiler caches the texts of a component until one of its inputs
// changes, and `t` itself never does.
const translators = new Map<UiLocale, Translate>();

function translatorFor(locale: UiLocale): Translate {
  let translator = translators.get(locale);
  if (!translator) {
    translator = (key, params) => t(key, params);
    translators.set(locale, translator);
  }
  return translator;
}

/**
 * Returns the current language and its `t`. Always use this one in components: the package's `t`
 * doesn't trigger a rerender.
 */
export function useI18n(): { locale: UiLocale; t: Translate } {
  const locale = useSyncExternalStore(subscribeI18n, getActiveUiLocale);
  return { locale, t: translatorFor(locale) };
}

export const deviceLanguage = (): string | undefined =>
  getLocales()[0]?.languageTag || new Intl.DateTimeFormat().resolvedOptions().locale || undefined;

function activate(locale: UiLocale): UiLocale {
  activateUiLocale(locale);
  applyMobileUiDirection(htmlLangForLocale(locale));
  return locale;
}

/** Loads the stored language, else the device's language, else English. */
export async function bootstrapI18n(): Promise<UiLocale> {
  const stored = await readStored(UI_LOCALE_STORAGE_KEY).catch(() => null);
  const locale = resolveUiLocale({ stored, deviceLanguage: deviceLanguage() });
  // If the texts can't be loaded, the app starts in English.
  await loadUiMessages(locale).catch(() => {});
  return activate(locale);
}

const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

/** Rejects, without any change, if the texts can't be loaded. */
export const setUiLocale = (locale: UiLocale): Promise<UiLocale> =>
  inTurn(async () => {
    await loadUiMessages(locale);
    await persistUiLocale(locale);
    return activate(locale);
  });

/** If the choice can't be stored, it only applies to this run. */
const persistUiLocale = (locale: UiLocale): Promise<void> =>
  writeStored(UI_LOCALE_STORAGE_KEY, locale).catch(() => {});
