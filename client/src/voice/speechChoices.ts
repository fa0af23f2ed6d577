/** A voice of the device's own speech. */
export interface DeviceVoice {
  identifier: string;
  name?: string;
  /** A language tag, as in "en-US". */
  language?: string;
  quality?: string;
  /** Some systems tell that a voice speaks only with the network at hand. */
  requiresNetwork?: boolean;
  localService?: boolean;
}

/** Voices for fun, which nobody wants to hear a message from. */
const NOVELTY_VOICES = new Set(
  `albert badnews bahh bells boing bubbles cellos deranged goodnews hysterical
  jester junior organ princess ralph superstar trinoids whisper wobble zarvox`.split(/\s+/),
);

/** The tag that stands for a language where the user's own region has no voice. */
const PRIMARY_TAGS = ['en-us', 'de-de', 'ru-ru', 'fr-fr', 'es-es', 'ja-jp', 'zh-cn'];
const LATIN_SPANISH_TAGS = ['es-mx', 'es-us', 'es-es'];

const languageOf = (tag = '') => tag.split('-')[0]!.toLowerCase();
const lower = (text = '') => text.toLowerCase();

/** The name that a voice has besides its identifier, which some devices give as both. */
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

/** The voices that speak a language on the device itself, in a fixed order. */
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

/** Always the same voice for a key, as long as no other has taken it. */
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

/** Those that speak as the user's region does, else those of the language's main region. */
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

/** A voice for a bot that has none yet, unlike those of the other bots where there are enough. */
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
