import type { InboxGroup } from '@wemblix/client/inbox';

import type { PickableBot } from './botChipPicker';

/**
 * Returns all bots that can be in a group: those of its space, and its current members. An archived
 * member is included, because it could not be removed otherwise.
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
