/*
 * Checks which device voices are offered, how they are labeled and which one a bot gets. The
 * tables for choosing fix the key, so the hash gives the same starting voice on every run.
 */
import { type DeviceVoice, freeVoice, pickUnusedVoice, usableVoices, voiceLabel } from './index';

const voice = (identifier: string, language = 'en-US', own: Partial<DeviceVoice> = {}) => ({
  identifier,
  language,
  ...own,
});

test('offers offline voices of the language, without novelty voices', () => {
  // The British voice is offered for "en-US" too, since only the language part is compared.
  const offered = [voice('en-us-x-sfg-local'), voice('en-gb-x-rjs-local', 'en-GB')];
  const others = [
    voice('en-us-x-sfg-network'),
    voice('network-local'),
    voice('en-us-x-sfg'),
    voice('bells-local', 'en-US', { name: 'Bells' }),
    voice('com.speech.Zarvox-local', 'en-US', { name: 'speech.Zarvox' }),
    voice('far-local', 'en-US', { requiresNetwork: true }),
    voice('de-de-x-deb-local', 'de-DE'),
  ];
  // The input has the US voice first; the result is sorted by identifier, which puts "en-gb"
  // before "en-us".
  expect(usableVoices([...others, ...offered], 'en-US')).toEqual([...offered].reverse());
});

test.each<[DeviceVoice, string]>([
  [voice('en-us-x-sfg-local'), 'sfg (en-US)'],
  [voice('anna-local', 'de-DE', { name: 'Anna' }), 'Anna (de-DE)'],
  [{ identifier: 'anna-local', name: 'anna-local' }, 'anna-local'],
])('the label of %j is %s', (given, label) => expect(voiceLabel(given)).toBe(label));

test.each<[string[], string]>([
  [[], 'C'],
  [['C'], 'D'],
  [['A', 'B', 'C', 'D'], 'C'],
])('with %j taken, the bot gets %s', (used, chosen) => {
  // The hash of "bot1" leaves remainder 2 for four voices, so the turn is C, D, A, B. With C taken
  // D follows, and with all taken it falls back to C.
  expect(pickUnusedVoice(['A', 'B', 'C', 'D'], new Set(used), 'bot1')).toBe(chosen);
});

const SPANISH = [voice('spain', 'es-ES'), voice('states', 'es-US')];
// Without a Mexican voice, "es-MX" tries the Latin American tags in order and finds "es-US" before
// "es-ES".
test.each<[string, DeviceVoice[], string]>([
  ['es-MX', [...SPANISH, voice('mexico', 'es-MX')], 'mexico'],
  ['es-MX', SPANISH, 'states'],
  ['es-AR', [voice('spain', 'es-ES')], 'spain'],
  ['de-AT', [voice('swiss', 'de-CH'), voice('german', 'de-DE')], 'german'],
  ['de-DE', [voice('plain', 'de-DE'), voice('good', 'de-DE', { quality: 'Enhanced' })], 'good'],
])('the best voice for %s among %j', (languageTag, voices, chosen) => {
  const regionCode = languageTag.split('-')[1];
  expect(freeVoice(voices, new Set(), 'bot', { languageTag, regionCode })).toBe(chosen);
});
