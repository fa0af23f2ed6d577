import type { InboxGroup } from '@wemblix/client/inbox';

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
