/*
 * Answers requests about the open work and memory of a bot and exports a bot as one object. The
 * handlers work directly on the collections in world.botContext, so an item created or updated
 * here shows up in the next list. Chats are looked up together with the space of the request.
 */
import { signedIn } from './context';
import { notFound } from './world';

const { scratchpad, memory } = signedIn;
const { bot: exportBot } = signedIn.export;

export const botContextProcedures = {
  scratchpad: {
    list: scratchpad.list.handler(({ context: { world, spaceId }, input }) => {
      const { bot } = world.chat({ botId: input.botId }, spaceId);
      // Finished items are left out unless the request sets includeDone.
      return [...world.botContext.openWork.values()].filter(
        ({ botId, status }) => botId === bot?.id && (input.includeDone || status !== 'done'),
      );
    }),
    create: scratchpad.create.handler(({ context: { world, spaceId }, input }) => {
      world.chat({ botId: input.botId }, spaceId);
      return world.botContext.addOpenWork(input.botId, input.title, input.notes);
    }),
    update: scratchpad.update.handler(({ context: { world }, input: { itemId, ...changes } }) => {
      const item = world.botContext.openWork.get(itemId);
      if (!item) throw notFound('This item is gone');
      // Changes the stored item in place, so the map needs no new entry. The time comes last and
      // therefore wins over the other changes.
      return Object.assign(item, changes, { updatedAt: new Date().toISOString() });
    }),
  },

  memory: {
    list: memory.list.handler(({ context: { world }, input }) =>
      world.botContext.memory.filter(({ botId }) => botId === input.botId),
    ),
  },

  export: {
    bot: exportBot.handler(({ context: { world, spaceId }, input }) => {
      const { bot, thread } = world.chat(input, spaceId);
      const { name, description, instructions, color, avatarSet } = bot!;
      const ownMemory = world.botContext.memory.filter(({ botId }) => botId === input.botId);
      // Memory is reduced to path and content, so ids, revisions and times stay behind. The
      // history is a new array, which later posts to the thread don't extend.
      return {
        version: 1,
        exportedAt: new Date().toISOString(),
        bot: { name, description, instructions, color, avatarSet },
        memory: ownMemory.map(({ path, content }) => ({ path, content })),
        routines: world.routines.filter(({ botId }) => botId === input.botId),
        files: [],
        history: [...thread.messages()],
      };
    }),
  },
};
