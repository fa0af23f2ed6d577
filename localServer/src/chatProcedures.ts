/*
 * Handles requests that create, change, archive and remove bots, groups and the sections they are
 * sorted into. Most changes end in changeBot or changeGroup, which store a new record, emit an
 * update in the thread and return the record for the client. Edits of a bot's settings and
 * instructions carry the values the client last saw, and a difference is answered with a conflict.
 * Sections live in the space, while each chat refers to its section by id.
 */
import { randomUUID } from 'node:crypto';
import { ORPCError } from '@orpc/server';
import {
  type Bot,
  type Group,
  INSTRUCTION_REASON_MANUAL_EDIT,
  INSTRUCTION_REASON_RENAME,
  INSTRUCTION_REASON_RESTORE,
} from '@wemblix/schema/bots';
import type { ThreadTargetInput } from '@wemblix/schema/contract';
import { done, type Place, signedIn } from './context';
import { notFound } from './world';

/** Changes that apply to bots and groups alike. */
type ChatChange = Partial<Pick<Group, 'archivedAt' | 'sectionId' | 'pinned'>>;

const now = () => new Date().toISOString();

/** Omits undefined fields, which must not overwrite existing values. */
const given = <Input extends object>(input: Input) =>
  Object.fromEntries(
    Object.entries(input).filter(([, value]) => value !== undefined),
  ) as Partial<Input>;

/**
 * Undefined values are skipped but null is written, so a sectionId of null takes the bot out of
 * its section, while a missing one leaves it there. The stored record is replaced, so a bot read
 * earlier keeps its old values.
 */
function changeBot({ world, spaceId }: Place, botId: string, changes: Partial<Bot>): Bot {
  const { thread, bot } = world.chat({ botId }, spaceId);
  const changed = { ...bot!, ...given(changes) };
  world.bots.set(botId, changed);
  thread.happen({ type: 'bot.updated' });
  return world.botRecord(changed);
}
function changeGroup({ world, spaceId }: Place, groupId: string, changes: Partial<Group>): Group {
  const { thread, group } = world.chat({ groupId }, spaceId);
  const changed = { ...group!, ...given(changes) };
  world.groups.set(groupId, changed);
  thread.happen({ type: 'group.updated' });
  return world.groupRecord(changed);
}
/**
 * The target names a bot or a group by id; the missing one is skipped.
 */
function changeChat(place: Place, { botId, groupId }: ThreadTargetInput, change: ChatChange) {
  if (groupId) changeGroup(place, groupId, change);
  if (botId) changeBot(place, botId, change);
  return done;
}
/**
 * Runs are stopped while the bot is still registered, so none of this thread goes on after its
 * chat has been deleted.
 */
function removeChat({ world, work, spaceId }: Place, target: ThreadTargetInput) {
  const { thread, bot, group } = world.chat(target, spaceId);
  work.stop(thread);
  if (bot) world.bots.delete(bot.id);
  if (group) world.groups.delete(group.id);
  // Threads are stored under the id of their bot or group.
  world.threads.delete((bot ?? group)!.id);
  return done;
}

const changedSince = () =>
  new ORPCError('CONFLICT', { message: 'This has been changed since. Open it again.' });

const { bots, groups, botSections } = signedIn;

export const chatProcedures = {
  bots: {
    list: bots.list.handler(({ context: { world, spaceId } }) => world.botsOf(spaceId)),
    listArchived: bots.listArchived.handler(({ context: { world, spaceId } }) =>
      world.botsOf(spaceId, true),
    ),
    get: bots.get.handler(({ context: { world, spaceId }, input }) =>
      world.botRecord(world.chat(input, spaceId).bot!),
    ),
    create: bots.create.handler(({ context: { world, spaceId }, input }) => {
      const { id = randomUUID(), ...own } = input;
      // The id and space come last, so the input can't replace the space of the request.
      return world.botRecord(world.addBot({ ...given(own), id, spaceId }));
    }),
    update: bots.update.handler(({ context, input }) => {
      const { botId, expectedSettings = {}, expectedInstructions, ...changes } = input;
      const { world, spaceId } = context;
      const bot = world.chat({ botId }, spaceId).bot!;
      const expected = Object.entries(expectedSettings) as [keyof Bot, unknown][];
      // Compared with strict equality, before anything is written. One outdated setting rejects
      // the whole update.
      if (expected.some(([name, value]) => bot[name] !== value)) throw changedSince();
      const { name = bot.name, instructions = bot.instructions } = changes;
      if (instructions !== bot.instructions) {
        // The expected text counts just when the instructions really change, so a new color alone
        // can't conflict with someone else's edit of the text.
        if (expectedInstructions !== bot.instructions) throw changedSince();
        world.changeInstructions(botId, instructions, INSTRUCTION_REASON_MANUAL_EDIT);
      }
      // A new name also replaces the old one in the instructions: from Otto to Otis, "You are
      // Otto." becomes "You are Otis." The function keeps dollar signs in a name literal, which
      // replaceAll would otherwise read as patterns. Without a new name the text stays equal and
      // the next step is skipped.
      const renamed = instructions.replaceAll(bot.name, () => name);
      if (renamed !== instructions)
        world.changeInstructions(botId, renamed, INSTRUCTION_REASON_RENAME);
      // changeBot looks the bot up again and so builds on the record as changeInstructions left
      // it, not on the one read above.
      return changeBot(context, botId, { ...changes, instructions: renamed });
    }),
    setComputer: bots.setComputer.handler(({ context, input: { botId, mode } }) =>
      changeBot(context, botId, { computerMode: mode }),
    ),
    restoreInstructions: bots.restoreInstructions.handler(({ context, input }) => {
      const { botId, versionId, expectedInstructions } = input;
      const { world, spaceId } = context;
      const { bot } = world.chat({ botId }, spaceId);
      const version = bot?.instructionHistory?.find(({ id }) => id === versionId);
      if (!version) throw notFound('This version is gone');
      // Restoring overwrites the current text, so the client must have seen it.
      if (bot?.instructions !== expectedInstructions) throw changedSince();
      world.changeInstructions(botId, version.instructions, INSTRUCTION_REASON_RESTORE);
      // No further changes are needed, but this call emits the update and returns the current
      // record.
      return changeBot(context, botId, {});
    }),
    archive: bots.archive.handler(({ context, input }) =>
      changeChat(context, input, { archivedAt: now() }),
    ),
    restore: bots.restore.handler(({ context, input }) =>
      changeChat(context, input, { archivedAt: null }),
    ),
    pause: bots.pause.handler(({ context, input }) => {
      // Keeps queued runs from starting; a run that is already being executed goes on.
      changeBot(context, input.botId, { pausedAt: now() });
      return done;
    }),
    resume: bots.resume.handler(({ context, input }) => {
      changeBot(context, input.botId, { pausedAt: null });
      // Runs skipped during the pause would otherwise wait until something else starts the queue.
      // The pause has to be cleared first, or they would be skipped again.
      context.work.scheduleRuns();
      return done;
    }),
    remove: bots.remove.handler(({ context, input }) => removeChat(context, input)),
  },

  groups: {
    list: groups.list.handler(({ context: { world, spaceId } }) => world.groupsOf(spaceId)),
    listArchived: groups.listArchived.handler(({ context: { world, spaceId } }) =>
      world.groupsOf(spaceId, true),
    ),
    create: groups.create.handler(({ context: { world, spaceId }, input: { name, botIds } }) => {
      // Looks up all bots before the group is added, so a lookup that throws leaves no group
      // behind.
      for (const botId of botIds) world.chat({ botId }, spaceId);
      return world.groupRecord(world.addGroup({ id: randomUUID(), name, spaceId, botIds }));
    }),
    update: groups.update.handler(({ context, input: { groupId, botIds, ...changes } }) => {
      // Without botIds this is undefined, and changeGroup then keeps the current members.
      const members = botIds?.map((botId) => ({ botId, name: '', color: '' }));
      return changeGroup(context, groupId, { ...changes, members });
    }),
    archive: groups.archive.handler(({ context, input }) =>
      changeChat(context, input, { archivedAt: now() }),
    ),
    restore: groups.restore.handler(({ context, input }) =>
      changeChat(context, input, { archivedAt: null }),
    ),
    remove: groups.remove.handler(({ context, input }) => removeChat(context, input)),
  },

  botSections: {
    list: botSections.list.handler(({ context: { space } }) => space.sections),
    create: botSections.create.handler(({ context, input: { name, ...target } }) => {
      const { sections } = context.space;
      const position = sections.length;
      const section = { id: randomUUID(), name, position, createdAt: now(), updatedAt: now() };
      // Comes before the push, so a failed change of the chat adds no section.
      changeChat(context, target, { sectionId: section.id });
      sections.push(section);
      return section;
    }),
    update: botSections.update.handler(({ context: { space }, input }) => {
      const section = space.sections.find(({ id }) => id === input.sectionId);
      if (!section) throw notFound('This section is gone');
      return Object.assign(section, { name: input.name, updatedAt: now() });
    }),
    remove: botSections.remove.handler(({ context, input: { sectionId } }) => {
      const { world, space, spaceId } = context;
      const index = space.sections.findIndex(({ id }) => id === sectionId);
      // The check also protects the list, since splice with -1 would remove the last section.
      if (index < 0) throw notFound('This section is gone');
      space.sections.splice(index, 1);
      const isInside = (chat: Bot | Group) => chat.sectionId === sectionId;
      // Both lists are collected before the changes, which clear the sectionId they are filtered
      // by. Their lengths are reported to the client afterwards.
      const releasedBots = world.botsOf(spaceId).filter(isInside);
      const releasedGroups = world.groupsOf(spaceId).filter(isInside);
      for (const { id } of releasedBots) changeBot(context, id, { sectionId: null });
      for (const { id } of releasedGroups) changeGroup(context, id, { sectionId: null });
      return {
        id: sectionId,
        releasedBots: releasedBots.length,
        releasedGroups: releasedGroups.length,
      };
    }),
  },
};
