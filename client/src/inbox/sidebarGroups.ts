import type { BotSection } from '@wemblix/schema/spaces';

interface FiledChat {
  pinned: boolean;
  sectionId: string | null;
}

export interface SidebarGroup<Chat> {
  /** Stays the same for good: under it the device remembers that the user has folded the group. */
  key: string;
  /** Empty where nothing has to be told apart. */
  title: string;
  bots: Chat[];
}

const SECTION_PREFIX = 'section:';

/** The user's section that a group stands for, by the group's key. */
export const sectionIdOfGroup = (key: string): string | undefined =>
  key.startsWith(SECTION_PREFIX) ? key.slice(SECTION_PREFIX.length) : undefined;

/**
 * Files the chats of a space: those without a section, then the user's sections, empty ones too. Below
 * pinned chats they would look pinned: there they come last, and have a title. Chats keep the order that
 * they came in.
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
