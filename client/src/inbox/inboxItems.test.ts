/*
 * Checks which rows the inbox lists contain and in which order, and the helpers that summarize
 * rows or decide how a space can be deleted. The list tests mostly compare row keys, which pins
 * down order and grouping without repeating whole records. The fixtures below are shared, and
 * cases that need another shape copy them instead of changing them.
 */
import { t } from '@wemblix/i18n';
import type { BotSection } from '@wemblix/schema/spaces';
import { aBot, aGroup, aSection, aSpace } from '../testing';
import {
  canDeleteInboxSpace,
  deleteSpaceTitle,
  homeInboxItems,
  type InboxSpace,
  inboxHasNoChats,
  inboxItemKey,
  inboxNeedsCreateHint,
  inboxSignal,
  shareInboxItems,
} from '.';

/**
 * The expected keys rely on the default ids of the builders, such as `section-money`, `bot-mira`,
 * `group-launch` and `space-home`.
 */
const money = aSection();
const clients = aSection({ id: 'section-clients', name: 'Clients', position: 1 });
const mira = aBot();
/**
 * Belongs to a section, but a space made with `home(otto)` doesn't contain that section unless
 * `withSections` adds it.
 */
const otto = aBot({ id: 'bot-otto', sectionId: money.id });
/**
 * Both pinned and in a section: the pin decides where it is listed.
 */
const star = aBot({ id: 'bot-star', pinned: true, sectionId: money.id });
const launch = aGroup();
const home = (...bots: InboxSpace['bots']) => aSpace({ bots: [...bots] });
/**
 * Has one pinned and one other bot, so its chats are split between the pinned row and its own
 * heading.
 */
const studio = aSpace({
  id: 'space-studio',
  name: 'Studio',
  isDefault: false,
  bots: [aBot({ id: 'bot-pixel', pinned: true }), aBot({ id: 'bot-wren' })],
});
const withSections = (space: InboxSpace, ...botSections: BotSection[]) => ({
  ...space,
  botSections,
});

/**
 * Entries of `collapsed` are keys of section headings, without the `heading-` prefix that
 * `inboxItemKey` adds.
 */
const keysOf = (spaces: InboxSpace[], ...collapsed: string[]) =>
  homeInboxItems(spaces, {
    collapsed: new Set(collapsed),
    selectedSpaceId: 'space-home',
    t,
  }).map(inboxItemKey);

// Each case has a name, the spaces, the collapsed keys and the expected row keys. Pinned bots
// don't appear by id, since a single row holds them all. With only pinned chats, even the default
// space gets a heading, because nothing is left below it. In the last case the collapsed key has
// no effect: without a heading, the user couldn't expand the chats again.
test.each<[string, InboxSpace[], string[], string[]]>([
  ['only chats for one space without sections', [home(mira)], [], ['bot-mira']],
  ['only pinned chats', [home(star)], [], ['pinned', 'heading-space-home']],
  [
    'two spaces, pinned chats of both on top',
    [aSpace({ bots: [mira, star], groups: [launch] }), studio],
    [],
    [
      'pinned',
      'heading-space-home',
      'bot-mira',
      'group-group-launch',
      'heading-space-studio',
      'bot-wren',
    ],
  ],
  [
    'chats without a section, then sections by position, a collapsed one and an empty one',
    [withSections(home(mira, otto), clients, money)],
    ['space-home:section:section-money'],
    [
      'bot-mira',
      'heading-space-home:section:section-money',
      'heading-space-home:section:section-clients',
    ],
  ],
  ['a chat whose section was deleted', [home(otto)], ['space-home:unassigned'], ['bot-otto']],
])('lists %s', (_, spaces, collapsed, keys) => {
  expect(keysOf(spaces, ...collapsed)).toEqual(keys);
});

test('only sections of the selected space can be edited, and headings include their count', () => {
  const items = homeInboxItems([withSections(home(otto), money), withSections(studio, clients)], {
    collapsed: new Set(['space-home:section:section-money']),
    selectedSpaceId: 'space-home',
    t,
  });
  // Headings of spaces have the same type and are told apart by their `space`.
  const headings = items.filter((item) => item.type === 'heading' && !item.space);
  // Money counts 1 although its chat is hidden. Clients has no `section`, because its space isn't
  // the selected one.
  expect(headings).toMatchObject([
    { title: 'Money', section: { id: money.id, spaceId: 'space-home' }, collapsed: true, count: 1 },
    { title: 'Clients', section: undefined, collapsed: false, count: 0 },
  ]);
});

test('sharing lists only bots, with pinned ones in their space', () => {
  // Is dropped for having no bots. That leaves just the default space, which is why no space
  // heading is expected.
  const groupsOnly = aSpace({ id: 'space-cafe', isDefault: false, groups: [launch] });
  const spaces = [aSpace({ bots: [mira, star], groups: [launch] }), groupsOnly];
  const items = shareInboxItems(spaces, { collapsed: new Set(), t });
  expect(items.map(inboxItemKey)).toEqual([
    'heading-space-home:pinned',
    'bot-star',
    'heading-space-home:unassigned',
    'bot-mira',
  ]);
});

test('signals count unread chats and waiting bots', () => {
  const waiting = { avatarSet: 'wemblet', status: 'waiting_input', unread: true } as const;
  const chats = [
    { kind: 'bot', bot: aBot({ unread: true }) },
    { kind: 'bot', bot: aBot({ id: 'bot-2', ...waiting }) },
    { kind: 'group', group: aGroup({ unread: true }) },
    { kind: 'group', group: aGroup({ unread: undefined }) },
  ] as const;
  // Unread is 1 + 1 + 1 + 0: the missing `unread` of the last group must count as 0, not turn the
  // sum into NaN. Attention comes from the waiting bot alone, which counts as unread, too.
  expect(inboxSignal({ type: 'pinned', chats })).toEqual({ unread: 3, attention: 1 });
});

test('an empty inbox shows a hint, but not if its chats are in a collapsed section', () => {
  const itemsOf = (space: InboxSpace, ...collapsed: string[]) =>
    homeInboxItems([space], { collapsed: new Set(collapsed), t });
  const empty = itemsOf(withSections(home(), money));
  const folded = itemsOf(withSections(home(otto), money), 'space-home:section:section-money');
  // The folded section has no chat rows, but its heading still counts one chat. A list without any
  // rows has no chats either, yet shows no hint.
  expect([empty, folded, []].map(inboxHasNoChats)).toEqual([true, false, true]);
  expect([empty, folded, []].map(inboxNeedsCreateHint)).toEqual([true, false, false]);
});

// `studio` has two bots, so the first and last case show that `botCount` wins over the length of
// `bots`, even when it is 0.
test.each([
  [{ botCount: 3 }, 'Delete Studio and its 3 bots?'],
  [{ bots: [mira] }, 'Delete Studio and its bot?'],
  [{ botCount: 0 }, 'Delete Studio?'],
])('the title for deleting a space with %j', (own, title) => {
  expect(deleteSpaceTitle({ ...studio, ...own })).toBe(title);
});

// Deleting needs an explicit permission, and the default space is kept despite having one.
test.each([
  [{ canDelete: true }, true],
  [{ canDelete: undefined }, false],
  [{ canDelete: true, isDefault: true }, false],
])('a space with %j can be deleted: %s', (own, can) => {
  expect(canDeleteInboxSpace({ ...studio, ...own })).toBe(can);
});
