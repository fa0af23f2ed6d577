/** A text-to-speech voice of the device. */
export interface DeviceVoice {
  identifier: string;
  name?: string;
  /** A language tag, such as "en-US". */
  language?: string;
  quality?: string;
  /** Set on systems that report whether a voice needs a network connection. */
  requiresNetwork?: boolean;
  localService?: boolean;
}

/** Novelty voices, which are never offered. */
const NOVELTY_VOICES = new Set(
  `albert badnews bahh bells boing bubbles cellos deranged goodnews hysterical
  jester junior organ princess ralph superstar trinoids whisper wobble zarvox`.split(/\s+/),
);

/** The fallback for languages without a voice for the user's region. */
const PRIMARY_TAGS = ['en-us', 'de-de', 'ru-ru', 'fr-fr', 'es-es', 'ja-jp', 'zh-cn'];
const LATIN_SPANISH_TAGS = ['es-mx', 'es-us', 'es-es'];

const languageOf = (tag = '') => tag.split('-')[0]!.toLowerCase();
const lower = (text = '') => text.toLowerCase();

/** The name of a voice; undefined if the device only repeats the identifier. */
const ownName = ({ identifier, name = '' }: DeviceVoice) => {
  const trimmed = name.trim();
  return trimmed && trimmed !== identifier ? trimmed : undefined;
};

const isNovelty = (voice: DeviceVoice) =>
  NOVELTY_VOICES.has(
    lower(ownName(voice) ?? voice.identifier)
      .replace(/^.*[./]/s, '')
      .replace(/[^a-z\d]/g, ''),
  );

/** The offline voices for a language, in a stable order. */
export const usableVoices = (voices: readonly DeviceVoice[], localeTag: string): DeviceVoice[] =>
  voices
    .filter((voice) => {
      const { identifier, name, language, requiresNetwork, localService } = voice;
      return (
        !requiresNetwork &&
        localService !== false &&
        !/network/i.test(`${identifier} ${name}`) &&
        /-local$/i.test(identifier) &&
        !isNovelty(voice) &&
        languageOf(language) === (languageOf(localeTag) || 'en')
      );
    })
    .sort((one, other) => one.identifier.localeCompare(other.identifier));

export function voiceLabel(voice: DeviceVoice): string {
  const { identifier, language } = voice;
  const label = /-x-([a-z\d]+)-/i.exec(identifier)?.[1] ?? ownName(voice) ?? identifier;
  return language ? `${label} (${language})` : label;
}

/** Picks the same voice for a key every time, unless it is already used. */
export function pickUnusedVoice(
  identifiers: readonly string[],
  used: ReadonlySet<string>,
  key: string,
): string | undefined {
  let hash = 0;
  for (const character of key) hash = (Math.imul(hash, 31) + character.codePointAt(0)!) >>> 0;
  const start = hash % identifiers.length;
  const inTurn = [...identifiers.slice(start), ...identifiers.slice(0, start)];
  return inTurn.find((identifier) => identifier && !used.has(identifier)) ?? identifiers[start];
}

/** The voices for the user's region, else those for the main region of the language. */
function nearestVoices(voices: readonly DeviceVoice[], localeTag: string, regionCode?: string) {
  const locale = lower(localeTag);
  const region = lower(regionCode);
  const exact = voices.filter(({ language }) => {
    const tag = lower(language);
    return tag === locale || (region !== '' && tag.split('-').slice(1).includes(region));
  });
  if (exact.length > 0) return exact;

  const [language, place = region] = locale.split('-');
  const tags =
    language === 'es' && place && place !== 'es'
      ? LATIN_SPANISH_TAGS
      : PRIMARY_TAGS.filter((tag) => languageOf(tag) === language).slice(0, 1);
  const ofTag = (tag: string) => voices.filter((voice) => lower(voice.language) === tag);
  return tags.map(ofTag).find((found) => found.length > 0) ?? voices;
}

interface UserLocale {
  languageTag: string;
  regionCode?: string;
}

/** Picks a voice for a bot without one, preferably a voice that no other bot uses. */
export function freeVoice(
  voices: readonly DeviceVoice[],
  used: ReadonlySet<string>,
  botId: string,
  { languageTag, regionCode }: UserLocale,
): string | undefined {
  const either = (pool: readonly DeviceVoice[], isWanted: (voice: DeviceVoice) => boolean) => {
    const wanted = pool.filter(isWanted);
    return wanted.length > 0 ? wanted : pool;
  };
  const near = nearestVoices(voices, languageTag, regionCode);
  const unused = either(near, ({ identifier }) => !used.has(identifier));
  const good = either(unused, ({ quality }) => quality === 'Enhanced' || quality === 'Premium');
  return pickUnusedVoice(
    good.map(({ identifier }) => identifier),
    used,
    botId,
  );
}
