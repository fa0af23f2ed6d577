/*
 * Creates a group through `createOnce`, telling it how to recognize the requested group among the
 * existing ones.
 */
import { type CreationAttempts, createOnce } from '@wemblix/client/server';
import { isSameValue } from '@wemblix/client/state';

import type { rpc } from '../server/procedureCall';

interface NewGroup {
  name: string;
  botIds: readonly string[];
}

export const createGroup = (
  call: typeof rpc,
  attempts: CreationAttempts,
  { name, botIds }: NewGroup,
) =>
  createOnce({
    attempts,
    list: () => call('groups/list'),
    // Compares sorted copies, so the order of members doesn't matter: `['b', 'a']` matches `['a',
    // 'b']`. The caller's array stays unsorted.
    isAsked: (group) =>
      group.name === name &&
      isSameValue(group.members.map(({ botId }) => botId).sort(), [...botIds].sort()),
    create: () => call('groups/create', { name, botIds: [...botIds] }),
  });
