/*
 * Checks the texts, search, optimistic changes, object reuse and activity previews of inbox rows.
 * The reference day is passed in as a fixed value, so no result depends on the day of the run.
 * `toBe` stands where the same object must come back, and `toEqual` where only the content counts.
 */
import { t } from '@wemblix/i18n';
import { BOT_LEADER_SPAWN_KEY } from '@wemblix/schema/bots';
import { aBot, aGroup, aSpace } from '../testing';
import {
  activityPreview,
  applyAskedChanges,
  botRowTexts,
  filterBots,
  formatThreadTime,
  groupRowTexts,
  previewSnippet,
  retainInboxValue,
} from '.';

/**
 * Months count from zero, so this is local midnight of Thursday, 12 March 2026.
 */
const today = new Date(2026, 2, 12).getTime();

// The cases sit on the limits of the rule: 6 March is 6 days back and still gets a weekday, while
// 5 March is 7 days back and gets a date. 13 March is -1 days away and shows the time, like today.
test.each([
  [new Date(2026, 2, 12, 14, 7), '14:07'],
  [new Date(2026, 2, 12, 0, 5), '00:05'],
  [new Date(2026, 2, 13, 9, 5), '09:05'],
  [new Date(2026, 2, 11, 23, 59), 'Wednesday'],
  [new Date(2026, 2, 6), 'Friday'],
  [new Date(2026, 2, 5), 'Mar 5'],
  [undefined, ''],
])('on 12 March, %s is formatted as "%s"', (moment, text) => {
  // The ISO text is in UTC and is parsed back to the same local moment, so the expected times hold
  // in whatever time zone the tests run.
  expect(formatThreadTime(moment?.toISOString() ?? '', today)).toBe(text);
});

const at = new Date(2026, 2, 12, 14, 7).toISOString();

test('texts and screen reader label of a row', () => {
  const bot = aBot({
    spawnKey: BOT_LEADER_SPAWN_KEY,
    role: 'Research',
    preview: '**Done**:\n\n- chairs',
    status: 'running',
    unread: true,
    notifyOnFinish: false,
    updatedAt: at,
  });
  expect(botRowTexts(bot, today, t)).toEqual({
    role: 'Leader',
    preview: 'Done: chairs',
    time: '14:07',
    label: 'Mira – Leader, Working…, notifications silenced, unread, 14:07, Done: chairs',
  });
  // The status is still running, but `pausedAt` suppresses "Working…" and replaces the preview.
  // The time is missing from the label because empty parts are dropped before joining.
  const paused = botRowTexts({ ...bot, pausedAt: at, updatedAt: '' }, today, t);
  expect(paused.label).toBe('Mira – Leader, notifications silenced, unread, Paused');
  // A markdown rule leaves no plain text, so the placeholder takes over.
  expect(botRowTexts(aBot({ preview: '---' }), today, t).preview).toBe('No messages yet');
  expect(groupRowTexts(aGroup({ updatedAt: at }), today, t)).toEqual({
    preview: 'Mira, Otto',
    time: '14:07',
    label: 'Launch, 14:07, Mira, Otto',
  });
});

test('previews are truncated by words, and chats match by all texts of their row', () => {
  expect(previewSnippet('one  two\nthree four', 3)).toBe('one two three');
  const chats = [
    aBot({ name: 'alpha' }),
    aBot({ preview: 'in the ALPS' }),
    aBot({ role: 'Alpine travel' }),
    aBot({ spawnKey: BOT_LEADER_SPAWN_KEY }),
    aBot({ description: 'Books trips to the Alps' }),
  ];
  // The first three match by name, preview and role, in whatever case. The description of the last
  // one isn't part of its row, so it must not match.
  expect(filterBots(chats, ' Alp ')).toEqual(chats.slice(0, 3));
  expect(filterBots(chats, 'lead', t('Leader'))).toEqual([chats[3]]);
  // A blank query must return the list itself, not a copy.
  expect(filterBots(chats, '  ')).toBe(chats);
});

test('optimistic changes are applied in every space', () => {
  const [mira, otto] = [aBot({ unread: true }), aBot({ id: 'bot-otto' })];
  // The group deliberately shares its id with a bot, so only the kind in the conversation key
  // tells them apart.
  const groups = [aGroup({ id: 'bot-otto' })];
  const spaces = [aSpace({ bots: [mira, otto], groups })];
  const asked = {
    unread: new Map([
      ['bot:bot-mira', false],
      ['group:bot-otto', false],
    ]),
    archiving: new Set(['bot:bot-otto']),
  };
  const [space] = applyAskedChanges(spaces, asked);
  expect(space?.bots).toEqual([{ ...mira, unread: false }]);
  // Archiving the bot must not remove the group of the same id. The group already has the wanted
  // unread value, so it isn't copied either.
  expect(space?.groups[0]).toBe(groups[0]);
  expect(applyAskedChanges(spaces, { unread: new Map(), archiving: new Set() })).toBe(spaces);
});

test('equal parts of reloaded data stay the same objects, whatever their position', () => {
  const before = { bots: [aBot(), aBot({ id: 'bot-otto' })], me: { spaceId: 'a', locale: 'en' } };
  // A clone has equal values but new objects, like data that was loaded again.
  const reload = () => structuredClone(before);
  expect(retainInboxValue(before, reload())).toBe(before);

  const swapped = reload();
  // After the reversal Otto is first and gets changed, while Mira is second and unchanged.
  // Matching by position would compare each with the other and lose Mira's object.
  swapped.bots.reverse();
  swapped.bots[0]!.unread = true;
  const after = retainInboxValue(before, swapped);
  expect(after).toEqual(swapped);
  expect(after.bots[1]).toBe(before.bots[0]);
  expect(after.bots[0]).not.toBe(before.bots[1]);
  expect(after.me).toBe(before.me);
  // Removed fields must not be kept.
  expect(retainInboxValue(before.me, { spaceId: 'a' })).toEqual({ spaceId: 'a' });
  // The only entry is equal to the old one at its position, so without the comparison of lengths
  // the longer old list would be returned.
  expect(retainInboxValue([1, 2], [1])).toEqual([1]);
});

type Run = Parameters<typeof activityPreview>[0];
const fromBot = (kind: 'update' | 'request', fromBotName: string, text: string): Partial<Run> => ({
  trigger: 'bot_message',
  agentMessage: { kind, fromBotName, text },
});
// A choice shows its text if it has one, and a blank bot name falls back to a general one. Without
// a text, the colon is dropped, too.
test.each<[Partial<Run>, string]>([
  [{ promptSnippet: 'Order chairs' }, 'Order chairs'],
  [{ promptSnippet: 'Selected choice b: Oak' }, 'Selected Oak'],
  [{ promptSnippet: 'Selected choice b' }, 'Selected a choice'],
  [{ trigger: 'bot_message', agentMessage: { kind: 'unknown' } }, 'Message from another agent'],
  [fromBot('update', ' ', 'paid'), 'Update from Another agent: paid'],
  [fromBot('update', 'Otto', ''), 'Update from Otto'],
  [fromBot('request', 'Otto', 'How many?'), 'Otto asked: How many?'],
  [fromBot('request', 'Otto', ''), 'Otto asked'],
])('the preview of a run with %j is "%s"', (run, text) => {
  // The run of each case is spread last, so its fields replace these defaults.
  const plain = { trigger: 'user', promptSnippet: '', agentMessage: null } as const;
  expect(activityPreview({ ...plain, ...run }, t)).toBe(text);
});
