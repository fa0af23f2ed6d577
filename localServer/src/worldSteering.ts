import { anApp } from '@wemblix/client/testing';
import type { MessageBlock } from '@wemblix/schema/thread';
import { answerLastPage } from './allowPages';
import { addPlugins } from './plugins';
import { addConversation } from './sampleWorld';
import type { Tempo } from './tempo';
import type { NewMessage } from './thread';
import type { World } from './world';

const DAY = 24 * 60;
const TOPICS = ['the chairs', 'the guest list', 'the menu', 'the music', 'the flowers'];

/**
 * Lets tests change the data of the demo account. Chats are identified by the id of their bot or
 * group.
 */
export const worldSteering = (world: World, tempo: Tempo) => ({
  world,
  setPace: tempo.setPace,
  /** Pauses all bots at a point of their work until the returned function is called. */
  holdBots: tempo.holdBots,

  answerLastPage,
  addPlugins: (count: number) => addPlugins(world, count),
  addApps(count: number) {
    for (let index = 0; index < count; index += 1)
      world.connections.apps.push(anApp({ name: `App ${index + 1}` }));
  },

  /** Adds a message from elsewhere: a text of another user, or any other message. */
  receive(chatId: string, message: string | NewMessage) {
    const blocks = (text: string): MessageBlock[] => [{ kind: 'text', text }];
    const received: NewMessage =
      typeof message === 'string' ? { role: 'user', blocks: blocks(message) } : message;
    return world.threads.get(chatId)!.post(received);
  },

  /** Starts an incoming call and returns its id. */
  ring(botId: string, opening = 'I have news for you.') {
    return world.botCalls.ring(world.bots.get(botId)!, world.threads.get(botId)!, opening);
  },
  /** Makes the bot end a turn-based call. */
  endCall(botId: string, callId: string, farewell = '') {
    world.threads.get(botId)!.happen({ type: 'thread.call.ended', payload: { callId, farewell } });
  },

  /** Replaces the messages of a chat by a number of generated ones that span two months. */
  fillThread(chatId: string, count: number) {
    const thread = world.threads.get(chatId)!;
    thread.clear();
    addConversation(
      world,
      chatId,
      Array.from({ length: count }, (_, index) => {
        const minutes = ((count - index) / count) * 60 * DAY;
        const topic = TOPICS[index % TOPICS.length];
        return index % 2
          ? [minutes, thread.botId, `${index + 1}: **${topic}** are taken care of.`]
          : [minutes, 'user', `${index + 1}: what about ${topic}?`];
      }),
    );
  },

  /** Adds bots, distributed over new spaces. Every seventh has an unread message. */
  addBots(count: number, spaceCount: number) {
    const organizationId = world.organizations[0]!.id;
    for (let index = 0; index < spaceCount; index += 1)
      world.addSpace({
        id: `space-${index + 1}`,
        name: `Team ${index + 1}`,
        organizationId,
        isDefault: false,
      });
    for (let index = 0; index < count; index += 1) {
      const id = `bot-${index + 1}`;
      const spaceId = `space-${(index % spaceCount) + 1}`;
      const color = `#3B82F6::shape_${index % 18}`;
      world.addBot({ id, spaceId, name: `Bot ${index + 1}`, color });
      addConversation(world, id, [
        [index, id, `Number ${index + 1} is ready for ${TOPICS[index % 5]}.`],
      ]);
      if (index % 7 === 0) world.threads.get(id)?.markUnread(undefined);
    }
  },
});
