/** The languages of the interface, in the order of the language screen. */
export const UI_LOCALES = ['en', 'zh-CN', 'zh-TW', 'ru', 'de', 'nl', 'ja', 'es', 'pl'] as const;
export type UiLocale = (typeof UI_LOCALES)[number];

/** Names of the languages in the language itself. Never translated. */
export const UI_LOCALE_LABELS: Readonly<Record<UiLocale, string>> = {
  en: 'English',
  'zh-CN': '简体中文',
  'zh-TW': '繁體中文',
  ru: 'Русский',
  de: 'Deutsch',
  nl: 'Nederlands',
  ja: '日本語',
  es: 'Español',
  pl: 'Polski',
};

/** Storage key of the language that the user has chosen. */
export const UI_LOCALE_STORAGE_KEY = 'wemblet.uiLocale';

const TRADITIONAL_CHINESE = ['hant', 'tw', 'hk', 'mo'];

function localeOfTag(tag: string): string {
  const [language = '', region = ''] = tag.trim().toLowerCase().replaceAll('_', '-').split('-');
  if (language === 'pt') return 'pt-BR';
  if (language === 'iw') return 'he';
  if (language === 'zh') return TRADITIONAL_CHINESE.includes(region) ? 'zh-TW' : 'zh-CN';
  return language;
}

/**
 * The supported locale for a language tag such as "de-AT" or "zh_HK", or English if there is none.
 */
export function matchUiLocale<Locale extends string>(
  tag: string | null | undefined,
  supported: readonly Locale[],
): Locale | 'en' {
  const wanted = localeOfTag(tag || 'en');
  return supported.find((locale) => locale === wanted) ?? 'en';
}

export const normalizeUiLocale = (tag: string | null | undefined): UiLocale =>
  matchUiLocale(tag, UI_LOCALES);

/** A stored choice always takes precedence. If it is no longer supported, the result is English. */
export function resolveUiLocale(from: {
  stored?: string | null;
  envDefault?: string | null;
  deviceLanguage?: string | null;
}): UiLocale {
  return normalizeUiLocale(from.stored || from.envDefault || from.deviceLanguage);
}

/**
 * The locale for an "accept-language" header. Languages are tried in order; weights are ignored.
 */
export function matchAcceptLanguage<Locale extends string>(
  header: string | null | undefined,
  supported: readonly Locale[],
): Locale | 'en' {
  for (const entry of (header ?? '').split(',')) {
    const tag = entry.split(';', 1)[0]?.trim();
    if (/^en(?:-|$)/i.test(tag ?? '')) return 'en';
    const match = matchUiLocale(tag, supported);
    if (match !== 'en') return match;
  }
  return 'en';
}

const RIGHT_TO_LEFT = ['ar', 'fa', 'he', 'ur'];

export function textDirectionForLocale(tag: string): 'ltr' | 'rtl' {
  const [language = ''] = tag.trim().toLowerCase().split(/[-_]/);
  return RIGHT_TO_LEFT.includes(language) ? 'rtl' : 'ltr';
}

export const htmlLangForLocale = (locale: string): string => locale;

/** Sends the locale, and again if it has changed during the request. */
export async function reportUiLocale<Locale>(
  read: () => Locale,
  send: (locale: Locale) => Promise<unknown>,
): Promise<void> {
  let reported: Locale;
  do {
    reported = read();
    await send(reported);
  } while (read() !== reported);
}
