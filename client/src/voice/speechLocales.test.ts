/*
 * Checks how app language, device locale and the tags of a recognizer lead to one speech tag.
 */
import { recognitionLocaleTag, speechLocaleTag, supportedSpeechTag } from './index';

// A Chinese app keeps its own tag whatever the device reports, hence "zh-TW" on a Hong Kong
// device.
test.each([
  ['en', 'fr_CA', 'fr-CA'],
  ['en', 'fr', 'fr-FR'],
  ['en', 'sv', 'sv'],
  ['de', 'de-AT', 'de-AT'],
  ['de', 'en-US', 'de-DE'],
  ['es', 'es-419', 'es-MX'],
  ['zh-TW', 'zh-Hant-HK', 'zh-TW'],
  ['ja', '', 'ja-JP'],
])('an app in %s on a device in %j recognizes %s', (app, device, tag) =>
  expect(recognitionLocaleTag(app, device)).toBe(tag),
);

// Italian has no main tag in the table, so the first supported one in sorted order wins.
test.each([
  ['es-AR', ['es-ES', 'es-MX'], 'es-MX'],
  ['pt-PT', ['pt-BR'], 'pt-BR'],
  ['it', ['it-IT', 'it-CH'], 'it-CH'],
  ['en_GB', ['en-US', 'en-GB'], 'en-GB'],
  ['fi-FI', [], 'fi-FI'],
])('the best match for %s among %j is %s', (tag, supported, chosen) =>
  expect(supportedSpeechTag(tag, supported)).toBe(chosen),
);

test('only languages of the app have a speech tag', () => {
  expect([speechLocaleTag('pt-BR'), speechLocaleTag('it')]).toEqual(['pt-BR', undefined]);
});
