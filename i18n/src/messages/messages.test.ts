import { languages } from './languages';

const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join();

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
  test('translates every text with its placeholders, on one line', async () => {
    const [messages] = await languages[locale]();
    const wrong = Object.entries(messages).filter(
      ([key, text]) =>
        placeholders(key) !== placeholders(text) ||
        !text.trim() ||
        /\n/.test(text) ||
        // Only the mark behind an unread title begins with a blank, as its key does.
        (text !== text.trim() && key !== ' (unread)'),
    );
    expect(wrong).toEqual([]);
  });

  test('ends a question, a sentence in progress and a label as the English text does', async () => {
    const [messages] = await languages[locale]();
    const marks = (text: string) => /(\?|？|…|\.\.\.|:|：)$/.exec(text)?.[1] ?? '';
    const same = (mark: string) => mark.replace('？', '?').replace('：', ':').replace('...', '…');
    const wrong = Object.entries(messages).filter(
      ([key, text]) => same(marks(key)) !== same(marks(text)),
    );
    expect(wrong).toEqual([]);
  });

  test('has the counted label in every plural form', async () => {
    const [, forms] = await languages[locale]();
    expect(Object.keys(forms).sort()).toEqual(pluralForms[locale]);
    for (const form of Object.values(forms)) expect(placeholders(form)).toBe('{count},{peer}');
  });
});
