import { type CreationAttempts, createOnce } from '@wemblix/client/spaces';

import type { rpc } from '../server/procedureCall';

interface NewGroup {
  name: string;
  botIds: readonly string[];
}

/** Makes a group, at most once for all tries of a screen. */
export const createGroup = (
  call: typeof rpc,
  attempts: CreationAttempts,
  { name, botIds }: NewGroup,
) =>
  createOnce(attempts, {
    name,
    list: () => call('groups/list'),
    create: () => call('groups/create', { name, botIds: [...botIds] }),
    adapt: ({ id: groupId }) => call('groups/update', { groupId, name, botIds: [...botIds] }),
  });
