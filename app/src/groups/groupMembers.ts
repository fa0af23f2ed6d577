import type { InboxGroup } from '@wemblix/client/inbox';
import type { UpdateGroupInput } from '@wemblix/schema/bots';

import type { PickableBot } from './botChipPicker';

/**
 * Who can be in a group: the bots of its space, and whoever is in it already. An archived member may
 * still count, and can only be taken out where it is listed.
 */
export function groupCandidates(
  { members }: Pick<InboxGroup, 'members'>,
  bots: readonly PickableBot[],
): PickableBot[] {
  const isMember = (id: string) => members.some(({ botId }) => botId === id);
  const listed = bots.filter(({ id, archivedAt }) => !archivedAt || isMember(id));
  const missing = members.filter(({ botId }) => !listed.some(({ id }) => id === botId));
  return [
    ...listed,
    ...missing.map(({ botId, status = 'idle', ...member }) => ({ ...member, id: botId, status })),
  ];
}

/** What differs from the group as it is; undefined when nothing does. The order of members counts. */
export function groupChanges(
  group: Pick<InboxGroup, 'name' | 'members'>,
  edits: { name?: string; botIds?: readonly string[] },
): Pick<UpdateGroupInput, 'name' | 'botIds'> | undefined {
  const name = edits.name?.trim();
  const botIds = edits.botIds && [...edits.botIds];
  const before = group.members.map(({ botId }) => botId);
  const changes = {
    ...(name !== undefined && name !== group.name && { name }),
    ...(botIds && botIds.join() !== before.join() && { botIds }),
  };
  return Object.keys(changes).length > 0 ? changes : undefined;
}
