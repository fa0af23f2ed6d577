/** The tag under which speech engines know each language of the app. */
const TAGS: Record<string, string> = {
  en: 'en-US',
  de: 'de-DE',
  es: 'es-ES',
  fr: 'fr-FR',
  he: 'he-IL',
  hi: 'hi-IN',
  ja: 'ja-JP',
  ko: 'ko-KR',
  nl: 'nl-NL',
  pl: 'pl-PL',
  'pt-BR': 'pt-BR',
  ru: 'ru-RU',
  tr: 'tr-TR',
  'zh-CN': 'zh-CN',
  'zh-TW': 'zh-TW',
};

const languageOf = (tag: string) => tag.split('-')[0]!.toLowerCase();
const mainTag = (language: string) =>
  Object.values(TAGS).find((tag) => languageOf(tag) === language);

/** Language and region as in "en-US"; nothing for a text that names no language. */
function normalTag(tag: string): string | undefined {
  const parts = /^([a-z]{2,3})(?:-[a-z]{4})?(?:-([a-z]{2}|\d{3}))?(?:-|$)/i.exec(
    tag.trim().replaceAll('_', '-'),
  );
  if (!parts) return undefined;
  const [, language = '', region] = parts;
  return language.toLowerCase() + (region ? `-${region.toUpperCase()}` : '');
}

export const speechLocaleTag = (language: string): string | undefined =>
  Object.hasOwn(TAGS, language) ? TAGS[language] : undefined;

/**
 * The language in which to listen to the user. An English interface follows the device's language;
 * any other keeps its own and takes only the region from the device.
 */
export function recognitionLocaleTag(appLanguage: string, deviceLocale?: string | null): string {
  const own = speechLocaleTag(appLanguage) ?? 'en-US';
  const normal = normalTag(deviceLocale ?? '');
  if (!normal || appLanguage.startsWith('zh')) return own;
  const device = normal === 'es-419' ? 'es-MX' : normal;
  const language = languageOf(device);
  if (appLanguage !== 'en' && language !== languageOf(own)) return own;
  return device.includes('-') ? device : (mainTag(language) ?? device);
}

/** Of the languages that a recognizer offers, the one that serves best; without any, the wanted tag itself. */
export function supportedSpeechTag(tag: string, supported: readonly string[]): string {
  const lower = (other: string) => normalTag(other)?.toLowerCase();
  const wanted = lower(tag);
  if (!wanted) return tag;
  const language = languageOf(wanted);
  const isLatinSpanish = language === 'es' && wanted !== 'es' && wanted !== 'es-es';
  const preferred = (isLatinSpanish ? 'es-MX' : mainTag(language))?.toLowerCase();
  return (
    supported.find((other) => lower(other) === wanted) ??
    supported.find((other) => preferred !== undefined && lower(other) === preferred) ??
    [...supported].sort().find((other) => languageOf(lower(other) ?? '') === language) ??
    tag
  );
}
