import { randomUUID } from 'node:crypto';
import { ORPCError } from '@orpc/server';
import { isSecretAskBlock } from '@wemblix/client/approvals';
import { assertTransition, isActive } from '@wemblix/client/runs';
import { aRun } from '@wemblix/client/testing';
import type { Run } from '@wemblix/schema/routines';
import type { RunStatus } from '@wemblix/schema/shared';
import type { AskBlock, MessageBlock, ProductEventType } from '@wemblix/schema/thread';
import { createBotAtWork, type Question, type Script, WorkFailed } from './botAtWork';
import { scriptFor } from './replies';
import type { Tempo } from './tempo';
import type { Thread } from './thread';
import type { Job, World } from './world';

interface Order {
  thread: Thread;
  botId: string;
  prompt: string;
  trigger?: Run['trigger'];
  routineId?: string | null;
}
/** What is left to do for a run that has not ended. */
interface Plan {
  job: Job;
  thread: Thread;
  script: Script;
  stopping: AbortController;
}
type Answer = Pick<AskBlock, 'answer' | 'choices' | 'other' | 'dismissed' | 'remembered'>;

const now = () => new Date().toISOString();
/** The beats that a bot takes to get to work. */
const STARTING = 20;

/** Gives the bots of a world their work: one run at a time for each, in the order of the requests. */
export function createBotWork(world: World, tempo: Tempo) {
  const plans = new Map<string, Plan>();
  const busyBots = new Set<string>();
  /** By the message that asks. */
  const questions = new Map<string, Question>();

  function become({ job }: Plan, status: RunStatus) {
    assertTransition(job.run.status, status);
    const startedAt = job.run.startedAt ?? (status === 'running' ? now() : null);
    const completedAt = isActive(status) ? null : now();
    job.run = { ...job.run, status, startedAt, completedAt };
  }
  const tell = ({ job, thread }: Plan, type: ProductEventType, payload = {}) =>
    thread.happen({ type, botId: job.run.botId, runId: job.run.id, payload });

  /** A run's last change of status, and the event that tells of it. */
  function end(
    plan: Plan,
    status: 'completed' | 'failed' | 'cancelled',
    error: string | null = null,
  ) {
    become(plan, status);
    plan.job.run = { ...plan.job.run, error };
    plans.delete(plan.job.run.id);
    tell(plan, `run.${status}`, error === null ? {} : { error });
  }

  async function carryOut(plan: Plan) {
    const { job, thread, stopping } = plan;
    const { botId, id: runId, trigger, userId } = job.run;
    await tempo.reach('queued', stopping.signal);
    become(plan, 'leased');
    await tempo.pause(stopping.signal, STARTING);
    become(plan, 'running');
    tell(plan, 'run.started', { trigger });

    const name = world.bots.get(botId)?.name ?? '';
    const bot = createBotAtWork(job, name, thread, tempo, stopping.signal);
    const question = await plan.script(bot, world);
    await tempo.reach('sending', stopping.signal);
    const post = (blocks: MessageBlock[]) => thread.post({ role: 'bot', blocks, botId, runId });
    if (bot.blocks().length) post(bot.blocks());
    if (!question) return end(plan, 'completed');
    // By itself: a question stands for all that is in its message.
    const message = post([question.ask]);
    questions.set(message.id, question);
    become(plan, 'waiting_input');
    tell(plan, 'run.waiting_input', { userId });
  }

  function takeUp() {
    for (const plan of plans.values()) {
      const { botId, status } = plan.job.run;
      if (status !== 'queued' || busyBots.has(botId) || world.bots.get(botId)?.pausedAt) continue;
      busyBots.add(botId);
      carryOut(plan)
        .catch((error) => {
          if (plan.stopping.signal.aborted) return;
          if (!(error instanceof WorkFailed)) console.error('A bot of this server broke:', error);
          end(plan, 'failed', error.message);
        })
        .finally(() => {
          busyBots.delete(botId);
          takeUp();
        });
    }
  }
  /** The caller is answered first. */
  const takeUpSoon = () => setImmediate(takeUp);

  return {
    takeUpSoon,

    start({ thread, botId, prompt, trigger = 'user', routineId = null }: Order): Run {
      const run = aRun({
        id: randomUUID(),
        taskId: randomUUID(),
        userId: world.userId,
        botId,
        threadId: thread.id,
        status: 'queued',
        trigger,
        routineId,
        startedAt: null,
        createdAt: now(),
      });
      const job = { run, prompt };
      world.jobs.push(job);
      plans.set(run.id, {
        job,
        thread,
        script: scriptFor(prompt),
        stopping: new AbortController(),
      });
      takeUpSoon();
      return run;
    },

    stop(thread: Thread) {
      for (const plan of plans.values())
        if (plan.thread === thread) {
          plan.stopping.abort();
          end(plan, 'cancelled');
        }
    },

    /** Takes the answer to a question, and lets its run go on. */
    answer(messageId: string, answer: Answer) {
      const question = questions.get(messageId);
      const plan = [...plans.values()].find(
        ({ job, thread }) => job.run.id === thread.message(messageId)?.runId,
      );
      if (!question || plan?.job.run.status !== 'waiting_input')
        throw new ORPCError('CONFLICT', { message: 'This question is no longer open' });
      questions.delete(messageId);

      const { ask } = question;
      const settled = question.settled?.(answer.answer ?? '');
      const kept: Answer = isSecretAskBlock(ask) ? { ...answer, answer: undefined } : answer;
      const blocks = plan.thread.message(messageId)?.blocks ?? [];
      plan.thread.edit(
        messageId,
        blocks.map((block) =>
          block === ask ? { ...ask, ...settled, ...kept, status: 'answered' } : block,
        ),
      );
      plan.script = question.next(answer.dismissed ? 'dismissed' : (answer.answer ?? ''));
      become(plan, 'queued');
      takeUpSoon();
    },
  };
}
export type BotWork = ReturnType<typeof createBotWork>;
