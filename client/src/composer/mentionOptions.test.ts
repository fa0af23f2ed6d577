/*
 * Checks the path from typed text to the offered mentions: finding the query at the caret, ranking
 * targets, merging connections with the catalog, and building the full list. The tables keep one
 * case per row. The connections and the `app` factory are shared by the connector test and the
 * input of the last test, so changing them affects both.
 */
import type { ComposerMention } from './mentionBindings';
import {
  buildComposerMentionOptions,
  type ComposerMentionInput,
  composerMentionQuery,
  filterComposerMentionTargets,
  mentionConnectorsFrom,
} from './mentionOptions';

const bot = (name: string): ComposerMention => ({ kind: 'bot', id: name, name });
const everyone: ComposerMention = { kind: 'everyone', id: 'everyone', name: 'everyone' };

test.each([
  ['Hi @an|', 'an', '@an'],
  ['@|', '', '@'],
  ['@an|na more', 'an', '@anna'],
  ['mail@x|', undefined, undefined],
  ['@an |', undefined, undefined],
  ['@Jö|', undefined, undefined],
  ['@ан|', 'ан', '@ан'],
  ['см. @ан|na', 'ан', '@анna'],
  // Without spaces, the next word follows directly.
  ['麻烦@小|帮忙', '小', '@小'],
  ['你好，@|', '', '@'],
  ['お願い@さ|', 'さ', '@さ'],
  // Known names match as a whole, whatever characters they contain.
  ['@Jörg| hi', 'Jörg', '@Jörg'],
  ['see @Ana B|el', 'Ana B', '@Ana Bel'],
])('the mention query of %j is %j', (marked, query, replaced) => {
  // Only the marker is removed, so its index is also the caret's index in the remaining text.
  const caret = marked.indexOf('|');
  const text = marked.replace('|', '');
  const found = composerMentionQuery(text, caret, caret, [bot('Jörg'), bot('Ana'), bot('Ana Bel')]);
  expect(found?.query).toBe(query);
  expect(found && text.slice(found.start, found.end)).toBe(replaced);
});

test('there is no query for a selected range', () => {
  expect(composerMentionQuery('@an', 1, 3)).toBeUndefined();
});

// Each query word scores 2 at the start of a word in the name and 1 for another match, so "an"
// ranks Ana Bel before Diana. A name that misses one word is dropped, as Diana is for "bel an". A
// blank query has no words: all targets tie at 0 and keep their order.
test.each([
  ['an', ['Ana Bel', 'Diana']],
  ['bel an', ['Ana Bel']],
  ['e', ['everyone', 'Émile', 'Ana Bel']],
  ['todo', ['everyone']],
  [' ', ['everyone', 'Diana', 'Ana Bel', 'Bob', 'Émile']],
])('%j matches %j', (query, names) => {
  const targets = [everyone, ...['Diana', 'Ana Bel', 'Bob', 'Émile'].map(bot)];
  expect(filterComposerMentionTargets(targets, query).map(({ name }) => name)).toEqual(names);
});

const connections = [
  { id: 'c1', provider: 'Gmail', displayName: 'My mail', status: 'connected' as const },
  { id: 'c2', provider: 'slack', displayName: 'Slack', status: 'revoked' as const },
];
const app = (slug: string, own = {}) => ({
  connectorId: 'hub',
  slug,
  name: slug.toUpperCase(),
  connected: false,
  noAuth: false,
  ...own,
});

test('offers each app once, connected or with a pending sign-in', () => {
  const catalog = [
    app('gmail'),
    app('slack'),
    app('notion', { connected: true }),
    app('weather', { noAuth: true }),
    app('other', { name: 'my MAIL' }),
  ];
  // Gmail is dropped by its provider and "my MAIL" by its display name, both ignoring case. Slack
  // stays because its connection is revoked and doesn't count as connected.
  expect(mentionConnectorsFrom(connections, catalog)).toEqual([
    { id: 'c1', name: 'My mail', authStatus: 'connected', connectionId: 'c1' },
    { id: 'catalog:hub:slack', name: 'SLACK', authStatus: 'needs_auth' },
  ]);
});

const other = { id: 'other', name: 'other' };
const input: ComposerMentionInput = {
  query: '',
  includeEveryone: true,
  currentGroupId: 'open',
  bots: [
    { id: 'd', name: 'Dana', color: '#FF0000' },
    { id: 'x', name: '  ', color: '#FF0000' },
    { id: 'm', name: 'Mo', color: '#FF0000' },
  ],
  groups: [
    { id: 'open', name: 'open', members: [{ botId: 'm', name: 'Mo', color: '#FF0000' }] },
    other,
  ],
  routines: [
    { id: 'r1', name: 'Daily', crons: ['0 9 * * *'], botId: 'd', botName: 'Dana' },
    { id: 'r2', name: 'daily', crons: ['@once', '0 * * * *'], botId: 'x', botName: 'Max' },
    { id: 'r3', name: 'Report', crons: ['0 9 * * 1-5'], botId: 'd', botName: 'Dana' },
  ],
  connectors: mentionConnectorsFrom(connections, [app('docs')]),
};

test('lists members of the open group first, and distinguishes equal names', () => {
  const options = buildComposerMentionOptions(input);
  // Mo precedes Dana as a member of the open group, and the blank bot name falls back to its
  // label. "Daily" and "daily" count as equal, so both schedules name their bot; "Report" is
  // unique and doesn't.
  expect(options.map(({ name, subtitle }) => `${name}: ${subtitle}`)).toEqual([
    'everyone: Everyone in this group',
    'Mo: Bot',
    'Dana: Bot',
    'Bot: Bot',
    'other: Group',
    'Daily: Every day at 9:00 AM (Dana)',
    'daily: One-time, Every hour (Max)',
    'Report: Weekdays at 9:00 AM',
    'My mail: Connected',
    'DOCS: Needs auth',
  ]);
  // Here the query must start the whole name, unlike in `filterComposerMentionTargets`. Without a
  // limit, every match is returned.
  const found = (query: string, limit?: number) =>
    buildComposerMentionOptions({ ...input, query, limit }).map(({ id }) => id);
  expect(found('da')).toEqual(['d', 'r1', 'r2']);
  expect(found(' EV')).toEqual(['everyone']);
  // The limit applies after ordering and filtering, so the first two options remain.
  expect(found('', 2)).toEqual(['everyone', 'm']);
});
