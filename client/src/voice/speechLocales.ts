/** The tags that speech engines use for the languages of the app. */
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

/** Normalizes a tag to the form "en-US"; undefined if it contains no language. */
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
 * The language for speech recognition. With an English interface, this is the language of the
 * device. Other interface languages are kept, and only the region is taken from the device.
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

/** The best match among the supported tags of a recognizer; `tag` itself if there is none. */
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
