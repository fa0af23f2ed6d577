import { aBot, aGroup, aMember, aSpace } from '@wemblix/client/testing';
import type { Bot, Group, Space } from '@wemblix/schema';

/** Everything that this server knows, apart from accounts. */
export function createWorld() {
  const bots = new Map<string, Bot>();
  const groups = new Map<string, Group>();
  const spaces = new Map<string, Space>();

  const now = Date.now();
  const ago = (minutes: number) => new Date(now - minutes * 60_000).toISOString();
  spaces.set('space-home', aSpace());
  spaces.set('space-studio', aSpace({ id: 'space-studio', name: 'Studio', isDefault: false }));
  const add = (bot: Partial<Bot>) => bots.set(bot.id ?? '', aBot(bot));
  add({ id: 'bot-mira', name: 'Mira', title: 'Research', updatedAt: ago(4), pinned: true });
  add({ id: 'bot-otto', name: 'Otto', title: 'Bookkeeping', color: '#F5A03C', updatedAt: ago(50) });
  add({ id: 'bot-juno', name: 'Juno', title: 'Travel', color: '#6A6BF5', updatedAt: ago(60 * 26) });
  add({
    id: 'bot-pixel',
    name: 'Pixel',
    title: 'Design',
    color: '#D9508A',
    spaceId: 'space-studio',
  });
  const members = [...bots.values()].slice(0, 3).map((bot) => aMember(bot));
  groups.set('group-launch', aGroup({ members, updatedAt: ago(12) }));

  return { bots, groups, spaces };
}
export type World = ReturnType<typeof createWorld>;
