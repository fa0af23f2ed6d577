import { t } from '@wemblix/i18n';
import type { SearchHit } from '@wemblix/schema/thread';
import { aBot, aGroup, aMember, aSpace, SAMPLE_TIME } from '../testing';
import { searchHitPreview, searchHitRowPreview, searchSheetRows } from '.';

const otto = aBot({ id: 'otto', name: 'Otto', preview: 'All **paid**' });
const juno = aBot({ id: 'juno', name: 'Juno' });
const gone = aBot({ id: 'gone', name: 'Otto the elder', archivedAt: SAMPLE_TIME });
const members = [aMember(otto), aMember(juno)];
const launch = aGroup({ id: 'launch', name: 'Launch', members });
const spaces = [aSpace({ bots: [otto, gone], groups: [launch] }), aSpace({ bots: [juno] })];
const rowsFor = (query: string, ...hits: SearchHit[]) => searchSheetRows(spaces, query, hits, t);

test('lists all chats without a query: bots, then groups', () => {
  const rows = rowsFor(' ', { kind: 'link', botId: 'otto', title: 'x', snippet: '' });
  expect(rows.map(({ title, preview, label }) => [title, preview, label])).toEqual([
    ['Otto', 'All paid', 'Bot'],
    ['Juno', 'No messages yet', 'Bot'],
    ['Launch', 'Otto, Juno', 'Group'],
  ]);
});

test('lists chats first whose name matches', () => {
  const bots = [aBot({ name: 'Max Müller', preview: 'OK' }), aBot({ id: 'k', name: 'Max Klein' })];
  const groups = [
    aGroup({ id: 'a', name: 'Kim, Anna', preview: 'max' }),
    aGroup({ name: 'Max, Kim' }),
  ];
  const rows = searchSheetRows([aSpace({ bots, groups })], 'max k', [], t);
  expect(rows.map(({ title }) => title)).toEqual([
    'Max Klein',
    'Max, Kim',
    'Max Müller',
    'Kim, Anna',
  ]);
});

test('lists server results after local chats, without duplicates', () => {
  const place = { botId: 'otto', botName: 'Otto', title: 'Otto', snippet: 'paid', messageId: 'm' };
  const rows = rowsFor(
    'paid',
    { kind: 'conversation', ...place },
    { kind: 'message', ...place },
    { kind: 'message', ...place, snippet: 'the same' },
    { kind: 'conversation', botId: 'gone', title: 'Otto the elder', snippet: '', messageId: 'm' },
    { kind: 'routine', ...place, title: 'Unpaid bills', routineId: 'r' },
    { kind: 'file', groupId: 'launch', title: 'Bill.pdf', snippet: '', messageId: 'n' },
  );
  expect(
    rows.map(({ title, bot, spaceId, destination }) => [title, bot?.id, spaceId, destination]),
  ).toEqual([
    [
      'Otto',
      'otto',
      'space-home',
      { pathname: '/thread', params: { botId: 'otto', name: 'Otto' } },
    ],
    [
      'Otto',
      'otto',
      'space-home',
      { pathname: '/thread', params: { botId: 'otto', name: 'Otto', messageId: 'm' } },
    ],
    [
      'Otto the elder',
      undefined,
      undefined,
      { pathname: '/thread', params: { botId: 'gone', name: 'Otto the elder' } },
    ],
    [
      'Unpaid bills',
      'otto',
      'space-home',
      { pathname: '/routine', params: { botId: 'otto', botName: 'Otto', routineId: 'r' } },
    ],
    [
      'Bill.pdf',
      undefined,
      'space-home',
      {
        pathname: '/group-thread',
        params: { groupId: 'launch', name: 'Bill.pdf', messageId: 'n' },
      },
    ],
  ]);
});

test.each([
  ['Look: ![a cat](data:image/png;base64,AAAA', 'Look:'],
  ['Look: ![a cat](DATA:image/png;base64,AA+/AA) **nice**', 'Look: a cat nice'],
  ['metadata: 1, 2', 'metadata: 1, 2'],
])('preview of "%s"', (snippet, preview) => {
  expect(searchHitPreview(snippet)).toBe(preview);
});

test('handles a malicious snippet in linear time', () => {
  const started = performance.now();
  searchHitPreview('data:'.repeat(40_000));
  expect(performance.now() - started).toBeLessThan(3000);
});

test('the preview names the chat, unless the title does', () => {
  const hit = {
    kind: 'message',
    botId: 'otto',
    botName: 'Otto',
    title: 'Bill',
    snippet: '',
  } as const;
  expect(searchHitRowPreview(hit)).toBe('Otto');
  expect(searchHitRowPreview({ ...hit, snippet: 'paid' })).toBe('Otto: paid');
  expect(searchHitRowPreview({ ...hit, title: 'Otto', snippet: 'paid' })).toBe('paid');
});
