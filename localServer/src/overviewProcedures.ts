/*
 * Lists the runs and tickets of the current space and lets a ticket change its status. Jobs are
 * filtered by the space of their bot, turned into flat activity rows and sorted with the newest
 * first. Moving a ticket edits the stored object, so the next list shows it.
 */
import { isActive } from '@wemblix/client/runs';
import { truncatePlainText } from '@wemblix/client/text';
import type { RunActivityRow } from '@wemblix/schema/routines';
import { signedIn } from './context';
import { type Job, notFound, type World } from './world';

const RECENT_RUNS = 20;
const SNIPPET_LENGTH = 120;

/**
 * Returns an array so that flatMap can drop a job whose bot no longer exists: it gives no row
 * instead of an error.
 */
function activity(world: World, { run, prompt }: Job): RunActivityRow[] {
  const bot = world.bots.get(run.botId);
  // A group is found by its thread. A run in the chat of a single bot matches none, and its group
  // fields become null.
  const group = [...world.groups.values()].find(({ threadId }) => threadId === run.threadId);
  if (!bot) return [];
  const { id: runId, botId, threadId, status, trigger } = run;
  return [
    {
      runId,
      botId,
      botName: bot.name,
      groupId: group?.id ?? null,
      groupName: group?.name ?? null,
      threadId,
      status,
      trigger,
      notificationsEnabled: bot.notifyOnFinish,
      promptSnippet: truncatePlainText(prompt, SNIPPET_LENGTH),
      agentMessage: null,
      updatedAt: run.completedAt ?? run.startedAt ?? run.createdAt,
    },
  ];
}

const { runs, tickets } = signedIn;

export const overviewProcedures = {
  runs: {
    list: runs.list.handler(({ context: { world, spaceId }, input }) => {
      // A missing bot has no space to compare, so its jobs drop out. Every filter other than
      // 'active' selects the runs that are not active.
      const jobs = world.jobs.filter(
        ({ run }) =>
          world.bots.get(run.botId)?.spaceId === spaceId &&
          isActive(run.status) === (input.filter === 'active'),
      );
      const rows = jobs.flatMap((job) => activity(world, job));
      rows.sort((one, other) => other.updatedAt.localeCompare(one.updatedAt));
      // The cut to 20 follows the sort, or it would keep the first jobs instead of the latest.
      return { runs: input.filter === 'recent' ? rows.slice(0, RECENT_RUNS) : rows };
    }),
  },
  tickets: {
    list: tickets.list.handler(({ context: { world, spaceId } }) => ({
      tickets: world.tickets.filter((ticket) => ticket.spaceId === spaceId),
    })),
    move: tickets.move.handler(({ context: { world }, input }) => {
      const ticket = world.tickets.find(({ id }) => id === input.id);
      if (!ticket) throw notFound('This ticket is gone');
      return Object.assign(ticket, { status: input.status, updatedAt: new Date().toISOString() });
    }),
  },
};
