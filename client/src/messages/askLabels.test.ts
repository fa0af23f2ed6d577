/*
 * Pins the English wording of approval buttons and of given answers, and the unescaping of titles.
 * The two tables call the label functions with the real `t`, so a row breaks when a branch changes
 * its text or its order.
 */
import { t } from '@wemblix/i18n';
import type { AskBlock } from '@wemblix/schema/thread';
import { answeredAskLabel, askActionLabel, plainAskTitle } from './askLabels';

const action = (id: string, label = 'Own words') => ({ id, label });
/**
 * The cast passes an outcome that the types don't know. With the id "allow" it would read "Allow
 * once" if the unknown outcome didn't return the label first.
 */
const archive = { ...action('allow', 'Archive space'), outcome: 'archived' as 'created' };
const instructionUpdate = { botId: 'bot', before: '', after: 'Be kind', reason: '' };

// The options are spread over `approval: true`, so only the last row turns it off, and there even
// "deny" keeps the bot's own label.
test.each([
  [action('allow'), {}, 'Allow once'],
  [action('allow', 'Allow for this chat'), {}, 'Allow in this space'],
  [action('always'), { site: 'a.example' }, 'Always allow a.example'],
  [action('always', 'Always allow paid images'), {}, 'Always allow paid images'],
  [action('always'), {}, 'Always allow this tool'],
  [{ ...action('allow'), outcome: 'created' as const }, {}, 'Create space'],
  [archive, {}, 'Archive space'],
  [action('later'), {}, 'Own words'],
  [action('deny'), { approval: false }, 'Own words'],
])('the label of %j with %j is %s', (given, options, label) =>
  expect(askActionLabel(given, { approval: true, ...options }, t)).toBe(label),
);

test.each<[Partial<AskBlock>, boolean, string]>([
  [{}, true, 'Answered'],
  [{ answer: 'allow' }, true, 'Allowed once'],
  [
    { answer: 'allow', actions: [action('allow', 'Allow in this space')] },
    true,
    'Allowed in this space',
  ],
  [{ answer: 'no', actions: [{ ...action('no'), outcome: 'cancelled' }] }, true, 'Cancelled'],
  [{ answer: 'allow', actions: [archive] }, true, 'Answered: Archive space'],
  [{ answer: 'deny', actions: [action('deny', 'Better not')] }, false, 'Answered: Better not'],
  [{ answer: 'deny', instructionUpdate }, false, 'Dismissed'],
  [{ answer: '{"instructions":"Be brief"}', instructionUpdate }, false, 'Allowed once'],
  [{ answer: 'no, leave it', instructionUpdate }, false, 'Answered: no, leave it'],
])('the label of answer %j, approval: %j', (ask, approval, label) =>
  expect(answeredAskLabel({ kind: 'ask', text: '', ...ask }, approval, t)).toBe(label),
);

// `String.raw` keeps the backslashes: `\*` and `\\` each lose one, while `\n` stays because "n" is
// not an escaped character.
test('removes escapes from a title', () =>
  expect(plainAskTitle(String.raw`Run \*all\* of C:\\tmp\now?`)).toBe(
    String.raw`Run *all* of C:\tmp\now?`,
  ));
