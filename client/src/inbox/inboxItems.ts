/*
 * Turns spaces into the flat list of rows that the inbox shows, and derives keys, signals and
 * hints from those rows. The home and share lists first filter the chats, then leave headings,
 * grouping and sorting to `spaceInboxItems`. Rows of bots and groups are cached by record, so an
 * unchanged record yields the identical row; records must therefore be replaced, not mutated. The
 * checks for an empty inbox work on finished rows, where a collapsed section is represented only
 * by its heading and count.
 */
import { t, type t as translate } from '@wemblix/i18n';
import { botAvatarActivity, logoAvatarNeedsAttention, mobileLogoAvatarActivity } from '../avatars';
import type { InboxBot, InboxChat, InboxGroup, InboxSpace } from './inboxChats';
import { groupBotsForSidebar, sectionIdOfGroup } from './sidebarGroups';

/** A row in the list of the home screen. */
export type InboxItem =
  | { type: 'pinned'; chats: readonly InboxChat[] }
  | SpaceHeading
  | SectionHeading
  | { type: 'bot'; bot: InboxBot }
  | { type: 'group'; group: InboxGroup };

export interface SpaceHeading {
  type: 'heading';
  key: string;
  title: string;
  space: InboxSpace;
}

export interface SectionHeading {
  type: 'heading';
  /** Identifies the section when the device stores that it is collapsed. */
  key: string;
  title: string;
  /**
   * Lets a check of `space` tell the two kinds of headings apart, as both have the type `heading`.
   */
  space?: undefined;
  /** Set if the section can be edited: sections of the user in the selected space. */
  section?: { id: string; spaceId: string };
  collapsed: boolean;
  /**
   * Includes the chats that are hidden while the section is collapsed.
   */
  count: number;
}

interface InboxListOptions {
  /**
   * Holds values of `SectionHeading.key`, such as `space-home:section:section-money`.
   */
  collapsed: ReadonlySet<string>;
  selectedSpaceId?: string;
  t: typeof translate;
}

/** The list of the home screen: pinned chats of all spaces, then the others by space. */
export function homeInboxItems(
  spaces: readonly InboxSpace[],
  options: InboxListOptions,
): InboxItem[] {
  const isSelected = ({ id }: InboxSpace) => id === options.selectedSpaceId;
  // Affects only the pinned row. The spaces below it keep the order in which they were passed,
  // whichever is selected.
  const selectedFirst = [
    ...spaces.filter(isSelected),
    ...spaces.filter((space) => !isSelected(space)),
  ];
  // Pinned bots of all spaces come first, then pinned groups of all spaces.
  const chats: InboxChat[] = [
    ...selectedFirst
      .flatMap(({ bots }) => bots.filter(isPinned))
      .map((bot) => ({ kind: 'bot', bot }) as const),
    ...selectedFirst
      .flatMap(({ groups }) => groups.filter(isPinned))
      .map((group) => ({ kind: 'group', group }) as const),
  ];
  // `inboxSignal` can't sum up a pinned row without chats, so such a row must not be created.
  if (chats.length === 0) return spaceInboxItems(spaces, options);
  // Pinned chats are taken out so that they aren't listed twice. A default space with nothing else
  // ends up empty here, and thus gets a heading.
  const others = spaces.map((space) => ({
    ...space,
    bots: space.bots.filter((bot) => !isPinned(bot)),
    groups: space.groups.filter((group) => !isPinned(group)),
  }));
  return [{ type: 'pinned', chats }, ...spaceInboxItems(others, options)];
}

const isPinned = ({ pinned }: { pinned: boolean }) => pinned;

/** The bots with which content of another app can be shared. */
export const shareInboxItems = (
  spaces: readonly InboxSpace[],
  options: Omit<InboxListOptions, 'selectedSpaceId'>,
): InboxItem[] =>
  spaceInboxItems(
    spaces.filter(({ bots }) => bots.length > 0).map((space) => ({ ...space, groups: [] })),
    options,
  );

/**
 * Runs while the module loads, before the definition of `keptPerRecord` is reached. This works
 * because function declarations are hoisted; a `const` would throw here.
 */
const botItem = keptPerRecord((bot: InboxBot): InboxItem => ({ type: 'bot', bot }));
const groupItem = keptPerRecord((group: InboxGroup): InboxItem => ({ type: 'group', group }));

/** Returns the same item for the same record, since the list only rerenders changed items. */
function keptPerRecord<Chat extends object>(createItem: (chat: Chat) => InboxItem) {
  // Weak keys let the rows of replaced records be garbage collected, even though each row refers
  // to its record.
  const items = new WeakMap<Chat, InboxItem>();
  return (chat: Chat): InboxItem => {
    const item = items.get(chat) ?? createItem(chat);
    items.set(chat, item);
    return item;
  };
}

export function spaceInboxItems(
  spaces: readonly InboxSpace[],
  { collapsed, selectedSpaceId, t }: InboxListOptions,
): InboxItem[] {
  const labels = { pinned: t('Pinned'), unassigned: t('Unassigned') };
  return spaces.flatMap((space) => {
    const { id, name, isDefault, botSections } = space;
    // Bots and groups are mixed and sorted by time. With equal times, bots stay ahead of groups,
    // as the sort is stable. An unreadable date counts as 0 and goes last among present-day ones.
    const chats = [
      ...space.bots.map((bot) => chatEntry(bot, botItem(bot))),
      ...space.groups.map((group) => chatEntry(group, groupItem(group))),
    ].sort((one, other) => other.updatedAt - one.updatedAt);
    const items: InboxItem[] = [];
    // Users with only their default space don't need a heading for it.
    if (spaces.length > 1 || !isDefault || chats.length === 0)
      items.push({ type: 'heading', key: id, title: name, space });

    for (const group of groupBotsForSidebar(chats, botSections, labels)) {
      // The id of the space keeps equal groups apart: collapsing `space-home:unassigned` doesn't
      // affect the unassigned chats of another space.
      const key = `${id}:${group.key}`;
      // A group without a title gets no heading to expand it with, so a stored key must not hide
      // its chats.
      const isCollapsed = group.title !== '' && collapsed.has(key);
      const sectionId = id === selectedSpaceId ? sectionIdOfGroup(group.key) : undefined;
      if (group.title)
        items.push({
          type: 'heading',
          key,
          title: group.title,
          section: sectionId ? { id: sectionId, spaceId: id } : undefined,
          collapsed: isCollapsed,
          count: group.bots.length,
        });
      if (!isCollapsed) items.push(...group.bots.map(({ item }) => item));
    }
    return items;
  });
}

/** `updatedAt` sorts the chats of a section, newest first. */
const chatEntry = (
  { pinned, sectionId, updatedAt }: Pick<InboxBot, 'pinned' | 'sectionId' | 'updatedAt'>,
  item: InboxItem,
) => ({ pinned, sectionId, updatedAt: Date.parse(updatedAt) || 0, item });

/**
 * The prefixes keep rows of different types apart, even if a bot and a group had the same id. A
 * group with the id `group-launch` becomes `group-group-launch`.
 */
export function inboxItemKey(item: InboxItem): string {
  switch (item.type) {
    case 'pinned':
      return 'pinned';
    case 'heading':
      return `heading-${item.key}`;
    case 'bot':
      return item.bot.id;
    case 'group':
      return `group-${item.group.id}`;
  }
}

/** The number of unread chats and of waiting bots in a row. */
export interface InboxSignal {
  unread: number;
  attention: number;
}

export function inboxSignal(item: InboxItem): InboxSignal {
  switch (item.type) {
    case 'heading':
      return { unread: 0, attention: 0 };
    case 'bot':
      return botSignal(item.bot);
    case 'group':
      return groupSignal(item.group);
    // The sum has no initial value, so `reduce` would throw for an empty row. `homeInboxItems`
    // adds this row only if there are pinned chats.
    case 'pinned':
      return item.chats
        .map((chat) => (chat.kind === 'bot' ? botSignal(chat.bot) : groupSignal(chat.group)))
        .reduce((sum, { unread, attention }) => ({
          unread: sum.unread + unread,
          attention: sum.attention + attention,
        }));
  }
}

/** Guards against a missing `unread`, which would turn the sum into NaN. */
const countOf = ({ unread }: { unread: boolean }) => (unread ? 1 : 0);

/**
 * The two numbers are independent: a bot that is unread and waiting counts in both.
 */
function botSignal(bot: InboxBot): InboxSignal {
  const activity = mobileLogoAvatarActivity.getActivity(bot.id, bot.status);
  const isWaiting = logoAvatarNeedsAttention(botAvatarActivity(bot, activity));
  return { unread: countOf(bot), attention: Number(isWaiting) };
}

const groupSignal = (group: InboxGroup): InboxSignal => ({
  unread: countOf(group),
  attention: 0,
});

/**
 * A space heading says nothing about chats, as these follow in rows of their own. A section
 * heading has to be judged by its count, since its chats may be collapsed.
 */
const isEmptyHeading = (item: InboxItem): boolean =>
  item.type === 'heading' && (item.space !== undefined || item.count === 0);

/** Chats in collapsed sections count, too. */
export const inboxHasNoChats = (items: readonly InboxItem[]): boolean =>
  items.every(isEmptyHeading);

/**
 * `every` is true for an empty list, so the length is checked to show no hint when there are no
 * rows at all.
 */
export const inboxNeedsCreateHint = (items: readonly InboxItem[]): boolean =>
  items.length > 0 && inboxHasNoChats(items);

/**
 * The strict comparison turns a missing `canDelete` into false.
 */
export const canDeleteInboxSpace = ({ isDefault, canDelete }: InboxSpace): boolean =>
  !isDefault && canDelete === true;

/**
 * `botCount` takes precedence over the bots held here, and `??` keeps a count of 0 instead of
 * falling back to them.
 */
export function deleteSpaceTitle({ name, botCount, bots }: InboxSpace): string {
  const count = botCount ?? bots.length;
  if (count === 0) return t('Delete {name}?', { name });
  return count === 1
    ? t('Delete {name} and its bot?', { name })
    : t('Delete {name} and its {count} bots?', { name, count });
}
