/*
 * Checks the dictionary and plural forms of each language against rules that the types can't
 * express, comparing every translation with its key, which is the English text.
 */
import { languages } from './languages';

/**
 * Sorted, because a translation may put its placeholders in another order.
 */
const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join();

/**
 * The forms each language must have, in alphabetical order to match the sorted keys below. The
 * type requires an entry for every loadable language.
 */
const pluralForms: Record<keyof typeof languages, string[]> = {
  de: ['one', 'other'],
  es: ['one', 'other'],
  ja: ['other'],
  nl: ['one', 'other'],
  pl: ['few', 'many', 'one', 'other'],
  ru: ['few', 'many', 'one', 'other'],
  'zh-CN': ['other'],
  'zh-TW': ['other'],
};

describe.each(Object.keys(pluralForms) as (keyof typeof languages)[])('%s', (locale) => {
  test('translates all texts, with their placeholders and without line breaks', async () => {
    const [messages] = await languages[locale]();
    const wrong = Object.entries(messages).filter(
      ([key, text]) =>
        placeholders(key) !== placeholders(text) ||
        !text.trim() ||
        /\n/.test(text) ||
        // " (unread)" is appended to a title.
        (text !== text.trim() && key !== ' (unread)'),
    );
    expect(wrong).toEqual([]);
  });

  test('ends texts with the same punctuation as in English', async () => {
    const [messages] = await languages[locale]();
    const marks = (text: string) => /(\?|？|…|\.\.\.|:|：)$/.exec(text)?.[1] ?? '';
    // Full-width marks and three dots count as equal to their English counterparts, so "？" may
    // stand for "?".
    const same = (mark: string) => mark.replace('？', '?').replace('：', ':').replace('...', '…');
    const wrong = Object.entries(messages).filter(
      ([key, text]) => same(marks(key)) !== same(marks(text)),
    );
    expect(wrong).toEqual([]);
  });

  test('has all plural forms', async () => {
    const [, forms] = await languages[locale]();
    expect(Object.keys(forms).sort()).toEqual(pluralForms[locale]);
    for (const form of Object.values(forms)) expect(placeholders(form)).toBe('{count},{peer}');
  });
});
