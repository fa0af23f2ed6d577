import { randomUUID } from 'node:crypto';
import { ORPCError } from '@orpc/server';
import { isSecretAskBlock } from '@wemblix/client/approvals';
import { releasedTakeoverComputerBlocks } from '@wemblix/client/messages';
import { assertTransition, isActive } from '@wemblix/client/runs';
import { aRun } from '@wemblix/client/testing';
import type { Run } from '@wemblix/schema/routines';
import type { RunStatus } from '@wemblix/schema/shared';
import type { AskBlock, MessageBlock, ProductEventType } from '@wemblix/schema/thread';
import {
  type BotAtWork,
  createBotAtWork,
  type Handover,
  type Question,
  type Script,
  WorkFailed,
} from './botAtWork';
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
  /** While it is at work on a message. */
  bot?: BotAtWork;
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
  /** By the run that waits. */
  const handovers = new Map<string, Handover>();

  function become({ job }: Plan, status: RunStatus) {
    assertTransition(job.run.status, status);
    const startedAt = job.run.startedAt ?? (status === 'running' ? now() : null);
    const completedAt = isActive(status) ? null : now();
    job.run = { ...job.run, status, startedAt, completedAt };
  }
  const tell = ({ job, thread }: Plan, type: ProductEventType, payload = {}) =>
    thread.happen({ type, botId: job.run.botId, runId: job.run.id, payload });

  const post = ({ job, thread }: Plan, blocks: MessageBlock[]) =>
    thread.post({ role: 'bot', blocks, botId: job.run.botId, runId: job.run.id });

  /** Makes a message of what the bot has said, also when it was interrupted. */
  function postSaid(plan: Plan) {
    const blocks = plan.bot?.blocks() ?? [];
    plan.bot = undefined;
    if (blocks.some(({ kind }) => kind !== 'steps')) post(plan, blocks);
  }

  /** A run's last change of status, and the event that tells of it. */
  function end(
    plan: Plan,
    status: 'completed' | 'failed' | 'cancelled',
    error: string | null = null,
  ) {
    postSaid(plan);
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
    plan.bot = bot;
    const question = await plan.script(bot, world);
    await tempo.reach('sending', stopping.signal);
    postSaid(plan);
    if (!question) return end(plan, 'completed');
    if ('atComputer' in question) {
      handovers.set(runId, question);
      world.computers.of(world.bots.get(botId)!).takeover = { botId, runId };
      become(plan, 'waiting_takeover');
      return tell(plan, 'computer.takeover.requested');
    }
    // By itself: a question stands for all that is in its message.
    const message = post(plan, [question.ask]);
    questions.set(message.id, question);
    become(plan, 'waiting_input');
    tell(plan, 'run.waiting_input', { userId });
  }

  /** A bot that waits at its computer begins nothing else. */
  const isAwaited = (botId: string) =>
    [...plans.values()].some(
      ({ job: { run } }) => run.botId === botId && run.status === 'waiting_takeover',
    );

  function takeUp() {
    for (const plan of plans.values()) {
      const { botId, status } = plan.job.run;
      if (status !== 'queued' || busyBots.has(botId) || world.bots.get(botId)?.pausedAt) continue;
      if (isAwaited(botId)) continue;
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

    isAtWork: (runId: string) => plans.has(runId),
    /** The user has given back the computer for which the run has waited. */
    handBack(runId: string, reason: 'done' | 'skipped' = 'done') {
      const plan = plans.get(runId);
      const handover = handovers.get(runId);
      if (!plan || !handover) return;
      handovers.delete(runId);
      const asking = plan.thread.messages().findLast((message) => message.runId === runId);
      const settled = asking && releasedTakeoverComputerBlocks(asking.blocks, reason);
      if (settled) plan.thread.edit(asking.id, settled);
      plan.script = handover.next(reason);
      become(plan, 'queued');
      tell(plan, 'computer.takeover.released');
      takeUpSoon();
    },

    /** The message whose question the user's next words answer. A secret is asked for in its own field. */
    askedLast: (thread: Thread) =>
      [...questions].findLast(
        ([id, { ask }]) =>
          plans.has(thread.message(id)?.runId ?? '') && !ask.imageRequest && !isSecretAskBlock(ask),
      )?.[0],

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
      if (!ask.loginRecovery || answer.answer !== 'takeover') return undefined;
      const { id: runId, botId } = plan.job.run;
      const { id: computerId } = world.computers.of(world.bots.get(botId)!);
      return { type: 'takeover', botId, computerId, runId, recoveryId: messageId } as const;
    },
  };
}
export type BotWork = ReturnType<typeof createBotWork>;
