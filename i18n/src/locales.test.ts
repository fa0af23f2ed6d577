/*
 * Checks how language tags, stored choices and request headers lead to a supported locale, along
 * with text direction, language reporting, plural forms and the Spanish word list.
 */
import {
  matchAcceptLanguage,
  matchUiLocale,
  reportUiLocale,
  resolveUiLocale,
  textDirectionForLocale,
  UI_LOCALES,
} from './locales';
import { polishPluralCategory, russianPluralCategory } from './plurals';
import { spanishVocabularyViolations } from './spanishVocabulary';

// The second subtag decides between the Chinese variants, so "zh-Hans-HK" stays simplified despite
// its region. Case, spaces and underscores don't matter.
test.each([
  ['es-419', 'es'],
  ['zh-Hant-HK', 'zh-TW'],
  ['zh_hk', 'zh-TW'],
  ['zh-Hans-HK', 'zh-CN'],
  ['zh', 'zh-CN'],
  [' DE_ch ', 'de'],
  ['la', 'en'],
  ['', 'en'],
])('the device language %j selects %s', (tag, locale) => {
  expect(matchUiLocale(tag, UI_LOCALES)).toBe(locale);
});

test('matches legacy and regional language tags', () => {
  expect(matchUiLocale('iw-IL', ['he', 'pt-BR'])).toBe('he');
  expect(matchUiLocale('pt_PT', ['he', 'pt-BR'])).toBe('pt-BR');
});

// An empty stored value counts as no choice, so the device language applies.
test('a stored choice overrides the device language, even if it is unsupported', () => {
  expect(resolveUiLocale({ stored: 'pl', deviceLanguage: 'de' })).toBe('pl');
  expect(resolveUiLocale({ stored: 'la', deviceLanguage: 'de' })).toBe('en');
  expect(resolveUiLocale({ stored: '', deviceLanguage: 'de' })).toBe('de');
});

// "en-US" ends the search at once, whereas the unsupported "la-VA" only passes it on to the next
// entry.
test.each([
  ['en-US,de;q=0.9', 'en'],
  ['la-VA, la;q=0.9, ja;q=0.8', 'ja'],
  [undefined, 'en'],
])('the header %j selects %s', (header, locale) => {
  expect(matchAcceptLanguage(header, UI_LOCALES)).toBe(locale);
});

test('detects right-to-left languages', () => {
  // "arn" starts with "ar" but is another language: whole subtags are compared.
  expect(['ar_EG', ' HE ', 'en', 'arn', ''].map(textDirectionForLocale)).toEqual([
    'rtl',
    'rtl',
    'ltr',
    'ltr',
    'ltr',
  ]);
});

test('reports the language again when it changed during the report', async () => {
  let active = 'de';
  const sent: string[] = [];
  await reportUiLocale(
    () => active,
    async (locale) => {
      sent.push(locale);
      // The change during the first request causes a second one. That sets "pl" again, so the loop
      // ends.
      active = 'pl';
    },
  );
  expect(sent).toEqual(['de', 'pl']);
});

test('selects Polish and Russian plural forms', () => {
  // 11, 12 and 112 cover the exceptions to the last-digit rule. 21 tells the languages apart:
  // "many" in Polish, "one" in Russian.
  const counts = [0, 1, 2, 5, 11, 12, 21, 22, 112];
  expect(counts.map(polishPluralCategory).join(' ')).toBe(
    'many one few many many many many few many',
  );
  expect(counts.map(russianPluralCategory).join(' ')).toBe(
    'many one few many many many one few many',
  );
  expect(polishPluralCategory(1.5)).toBe('other');
});

test('finds words that Spanish texts must not use', () => {
  expect(spanishVocabularyViolations('Pulsa el bot {bot}')).toEqual(['Pulsa', 'bot']);
  // "ordenador" is matched as a stem, so only that part of the plural is returned.
  expect(spanishVocabularyViolations('ordenadores, agentes, espacios')).toEqual([
    'ordenador',
    'agentes',
    'espacios',
  ]);
  // Hyphens, "de trabajo" and adjoining letters each prevent a match.
  expect(spanishVocabularyViolations('sub-bot, espacio de trabajo, robots, acoste')).toEqual([]);
  expect(spanishVocabularyViolations('Agente IA', ['Agente IA'])).toEqual([]);
});
