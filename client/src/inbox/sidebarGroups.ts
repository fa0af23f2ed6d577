import type { BotSection } from '@wemblix/schema/spaces';

interface FiledChat {
  pinned: boolean;
  sectionId: string | null;
}

export interface SidebarGroup<Chat> {
  /** Must not change: the device stores collapsed groups by key. */
  key: string;
  /** Empty if the group needs no title. */
  title: string;
  bots: Chat[];
}

const SECTION_PREFIX = 'section:';

/** The id of the user's section that a group represents, if any. */
export const sectionIdOfGroup = (key: string): string | undefined =>
  key.startsWith(SECTION_PREFIX) ? key.slice(SECTION_PREFIX.length) : undefined;

/**
 * Groups the chats of a space: chats without a section first, followed by the user's sections,
 * including empty ones. If there are pinned chats, chats without a section come last and get a
 * title, since below the pinned ones they would look pinned, too. Keeps the order of the chats.
 */
export function groupBotsForSidebar<Chat extends FiledChat>(
  chats: readonly Chat[],
  sections: readonly Pick<BotSection, 'id' | 'name' | 'position'>[],
  labels: { pinned: string; unassigned: string },
): SidebarGroup<Chat>[] {
  const groups = [...sections]
    .sort((one, other) => one.position - other.position)
    .map(
      ({ id, name }): SidebarGroup<Chat> => ({
        key: SECTION_PREFIX + id,
        title: name,
        bots: [],
      }),
    );
  const bySection = new Map(groups.map((group) => [group.key, group.bots]));
  const pinned: Chat[] = [];
  const unassigned: Chat[] = [];
  for (const chat of chats) {
    const section = chat.sectionId ? bySection.get(SECTION_PREFIX + chat.sectionId) : undefined;
    (chat.pinned ? pinned : (section ?? unassigned)).push(chat);
  }
  const rest = { key: 'unassigned', title: '', bots: unassigned };
  const withRest = unassigned.length > 0;
  if (pinned.length === 0) return withRest ? [rest, ...groups] : groups;
  return [
    { key: 'pinned', title: labels.pinned, bots: pinned },
    ...groups,
    ...(withRest ? [{ ...rest, title: labels.unassigned }] : []),
  ];
}
