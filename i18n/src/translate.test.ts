/*
 * Tests translation and the labels built on it against a small mocked Russian dictionary, so the
 * results don't depend on the real texts.
 */
import { peerExchangeLabel, wordFor } from './labels';
import {
  activateUiLocale,
  dateLocaleForUi,
  loadUiMessages,
  runtimeText,
  subscribeI18n,
  t,
  translate,
} from './translate';

jest.mock('./messages/languages', () => ({
  languages: {
    ru: async () => [
      { Bot: 'Бот', Name: 'Имя', 'Open {title}': 'Открыть {title}' },
      {
        one: '{count} сообщение с {peer}',
        few: '{count} сообщения с {peer}',
        other: '{count} сообщений с {peer}',
      },
    ],
  },
}));

// The active language is module state and would carry over into the next test.
afterEach(() => activateUiLocale('en'));

test('replaces placeholders once, without interpreting the values', () => {
  expect(t('Open {title}')).toBe('Open {title}');
  expect(t('Open {title}', { name: 'x' })).toBe('Open {title}');
  expect(t('{count} files', { count: 3 })).toBe('3 files');
  // An inserted value is neither scanned for placeholders nor read as a replacement pattern.
  expect(translate({}, '{a}{b}', { a: '$& {b}', b: 1 })).toBe('$& {b}1');
  expect(translate({ Bot: '' }, 'Bot')).toBe('');
  // Inherited properties of the dictionary object don't count as translations.
  expect(translate({}, 'constructor')).toBe('constructor');
});

test('uses a language once it is loaded, with English as the fallback', async () => {
  const seen: string[] = [];
  // Translating inside the listener shows that the new language is already active when listeners
  // run.
  const unsubscribe = subscribeI18n(() => seen.push(t('Bot')));
  await loadUiMessages('ru');
  activateUiLocale('ru');
  expect(t('Open {title}', { title: 'X' })).toBe('Открыть X');
  expect(t(runtimeText('open {title}'), { title: 'X' })).toBe('open X');
  expect(dateLocaleForUi()).toBe('ru');
  // Unsubscribing before the switch back to English leaves a single entry in the list.
  unsubscribe();
  activateUiLocale('en');
  expect(seen).toEqual(['Бот']);
  expect(dateLocaleForUi()).toBe('en-US');
});

test('selects the plural form of messages with a peer', async () => {
  expect(peerExchangeLabel(1, 'sent', 'Ada')).toBe('Messaged Ada');
  expect(peerExchangeLabel(1, 'received', 'Ada')).toBe('Message from Ada');
  expect(peerExchangeLabel(5, 'sent', '$& {count}')).toBe('5 messages with $& {count}');
  await loadUiMessages('ru');
  activateUiLocale('ru');
  // The mock has no "many" form, so 11 and 25 fall back to "other".
  expect([21, 22, 11, 25].map((count) => peerExchangeLabel(count, 'sent', 'Ada'))).toEqual([
    '21 сообщение с Ada',
    '22 сообщения с Ada',
    '11 сообщений с Ada',
    '25 сообщений с Ada',
  ]);
});

test('translates an English word by its meaning', async () => {
  await loadUiMessages('ru');
  activateUiLocale('ru');
  expect(wordFor('nameOfThing', 'ru')).toBe('Название');
  // No Russian word is listed for this meaning, so the dictionary's translation of "Name" is used.
  expect(wordFor('nameOfPerson', 'ru')).toBe('Имя');
});
