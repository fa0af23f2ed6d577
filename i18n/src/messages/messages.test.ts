import de, { PEER_MESSAGE_FORMS as deForms } from './de';
import es, { PEER_MESSAGE_FORMS as esForms } from './es';
import ja, { PEER_MESSAGE_FORMS as jaForms } from './ja';
import { messageKeys as keys } from './keys';
import nl, { PEER_MESSAGE_FORMS as nlForms } from './nl';
import pl, { PEER_MESSAGE_FORMS as plForms } from './pl';
import ru, { PEER_MESSAGE_FORMS as ruForms } from './ru';
import zhCN, { PEER_MESSAGE_FORMS as zhCNForms } from './zhCN';
import zhTW, { PEER_MESSAGE_FORMS as zhTWForms } from './zhTW';

const known = new Set<string>(keys);
const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join();

describe.each([
  ['de', de, deForms, ['one', 'other']],
  ['es', es, esForms, ['one', 'other']],
  ['ja', ja, jaForms, ['other']],
  ['nl', nl, nlForms, ['one', 'other']],
  ['pl', pl, plForms, ['few', 'many', 'one', 'other']],
  ['ru', ru, ruForms, ['few', 'many', 'one', 'other']],
  ['zh-CN', zhCN, zhCNForms, ['other']],
  ['zh-TW', zhTW, zhTWForms, ['other']],
] as const)('%s', (_locale, messages, forms, categories) => {
  const entries = Object.entries(messages);

  test('translates known texts only, with their placeholders, on one line', () => {
    const wrong = entries.filter(
      ([key, text]) =>
        !known.has(key) ||
        placeholders(key) !== placeholders(text) ||
        !text.trim() ||
        /\n/.test(text) ||
        // Only the mark behind an unread title begins with a blank, as its key does.
        (text !== text.trim() && key !== ' (unread)'),
    );
    expect(wrong).toEqual([]);
  });

  test('ends a question, a sentence in progress and a label as the English text does', () => {
    const marks = (text: string) => /(\?|？|…|\.\.\.|:|：)$/.exec(text)?.[1] ?? '';
    const same = (mark: string) => mark.replace('？', '?').replace('：', ':').replace('...', '…');
    const wrong = entries.filter(
      // A language may put the counted thing last.
      ([key, text]) => same(marks(key)) !== same(marks(text)) && !text.endsWith('}'),
    );
    expect(wrong).toEqual([]);
  });

  test('has the counted label in every plural form', () => {
    expect(Object.keys(forms).sort()).toEqual(categories);
    for (const form of Object.values(forms)) expect(placeholders(form)).toBe('{count},{peer}');
  });

  test('leaves no screen half English', () => {
    expect(entries.length).toBeGreaterThanOrEqual(1299);
  });
});
