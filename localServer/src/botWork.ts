/*
 * Simulates the work of bots by taking runs from the queue through their scripts to a final
 * status. start registers a plan, startNextRuns picks those that may begin, and execute plays the
 * script and posts the reply. A script may return a question or a handover; the run then waits
 * until answer or handBack puts in the next script and queues the same plan again. Plans stay in
 * the map until end removes them, so a run counts as at work while it waits.
 */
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
/** A run that has not ended. */
interface Plan {
  job: Job;
  thread: Thread;
  /**
   * Replaced by the follow-up script when a question is answered or the computer is handed back.
   */
  script: Script;
  stopping: AbortController;
  /** Set while the bot writes a message. */
  bot?: BotAtWork;
}
type Answer = Pick<AskBlock, 'answer' | 'choices' | 'other' | 'dismissed' | 'remembered'>;

const now = () => new Date().toISOString();
/** Beats between the start of a run and its first step. */
const STARTING = 20;

/** Executes the runs of all bots: one at a time for each bot, in the order of the requests. */
export function createBotWork(world: World, tempo: Tempo) {
  const plans = new Map<string, Plan>();
  // Bots with an execute call in progress. The status alone can't tell, since a run is still
  // queued while execute waits for its first beat.
  const busyBots = new Set<string>();
  /** By message id. */
  const questions = new Map<string, Question>();
  /** By run id. */
  const handovers = new Map<string, Handover>();

  // The transition is checked before anything is written. A run that resumes keeps its first
  // startedAt, and completedAt stays null while the status is active. The run is replaced by a
  // copy inside the same job object, which world.jobs shares, so readers should go through the
  // job.
  function setStatus({ job }: Plan, status: RunStatus) {
    assertTransition(job.run.status, status);
    const startedAt = job.run.startedAt ?? (status === 'running' ? now() : null);
    const completedAt = isActive(status) ? null : now();
    job.run = { ...job.run, status, startedAt, completedAt };
  }
  const emit = ({ job, thread }: Plan, type: ProductEventType, payload = {}) =>
    thread.happen({ type, botId: job.run.botId, runId: job.run.id, payload });

  const post = ({ job, thread }: Plan, blocks: MessageBlock[]) =>
    thread.post({ role: 'bot', blocks, botId: job.run.botId, runId: job.run.id });

  /** Posts what the bot has written, also after an interruption. */
  function postReply(plan: Plan) {
    const blocks = plan.bot?.blocks() ?? [];
    // Clearing the bot keeps a later call, such as the one in end, from posting the same blocks
    // again.
    plan.bot = undefined;
    // Blocks that consist of nothing but steps are dropped, because they contain no reply.
    if (blocks.some(({ kind }) => kind !== 'steps')) post(plan, blocks);
  }

  /** Sets the final status of a run and emits its event. */
  function end(
    plan: Plan,
    status: 'completed' | 'failed' | 'cancelled',
    error: string | null = null,
  ) {
    // Whatever was written so far goes into the thread before the final event is emitted.
    postReply(plan);
    setStatus(plan, status);
    plan.job.run = { ...plan.job.run, error };
    // From here on isAtWork is false, and an answer to a question of this run is refused.
    plans.delete(plan.job.run.id);
    emit(plan, `run.${status}`, error === null ? {} : { error });
  }

  // Plays one script from queued up to its end or its next wait. A resumed run passes through here
  // again with its new script, including the leased and running statuses. Each wait takes the stop
  // signal, so an abort can interrupt it.
  async function execute(plan: Plan) {
    const { job, thread, stopping } = plan;
    const { botId, id: runId, trigger, userId } = job.run;
    await tempo.reach('queued', stopping.signal);
    setStatus(plan, 'leased');
    await tempo.pause(stopping.signal, STARTING);
    setStatus(plan, 'running');
    emit(plan, 'run.started', { trigger });

    const name = world.bots.get(botId)?.name ?? '';
    const bot = createBotAtWork(job, name, thread, tempo, stopping.signal);
    plan.bot = bot;
    const question = await plan.script(bot, world);
    await tempo.reach('sending', stopping.signal);
    postReply(plan);
    if (!question) return end(plan, 'completed');
    // The field atComputer tells a handover from a question.
    if ('atComputer' in question) {
      handovers.set(runId, question);
      // computer.release reads this record to find the run that it has to hand back.
      world.computers.of(world.bots.get(botId)!).takeover = { botId, runId };
      setStatus(plan, 'waiting_takeover');
      return emit(plan, 'computer.takeover.requested');
    }
    // A question is posted separately, since its message has no other content.
    const message = post(plan, [question.ask]);
    questions.set(message.id, question);
    setStatus(plan, 'waiting_input');
    emit(plan, 'run.waiting_input', { userId });
  }

  /** A bot doesn't start another run while it waits for the user to take over its computer. */
  const waitsForTakeover = (botId: string) =>
    [...plans.values()].some(
      ({ job: { run } }) => run.botId === botId && run.status === 'waiting_takeover',
    );

  // A map keeps the order of insertion, so older requests are tried first. A resumed plan was
  // never removed and therefore comes before requests that arrived during its wait.
  function startNextRuns() {
    for (const plan of plans.values()) {
      const { botId, status } = plan.job.run;
      // A paused bot keeps its queued runs; bots.resume schedules them later.
      if (status !== 'queued' || busyBots.has(botId) || world.bots.get(botId)?.pausedAt) continue;
      // An open question doesn't hold up other runs of the bot, since its execute call has
      // returned and freed the bot. An open takeover does.
      if (waitsForTakeover(botId)) continue;
      // Must happen before execute, or another pass could start the same plan twice while its
      // status is still queued.
      busyBots.add(botId);
      execute(plan)
        .catch((error) => {
          // stop has already ended an aborted run, so a second end would attempt a change from a
          // final status.
          if (plan.stopping.signal.aborted) return;
          if (!(error instanceof WorkFailed))
            console.error('Unexpected error in a simulated run:', error);
          end(plan, 'failed', error.message);
        })
        .finally(() => {
          // Frees the bot before looking again, otherwise its own next run would be skipped.
          busyBots.delete(botId);
          startNextRuns();
        });
    }
  }
  /** Deferred, so that the response to the current request is sent first. */
  const scheduleRuns = () => setImmediate(startNextRuns);

  return {
    scheduleRuns,

    // The returned run stays a snapshot with the status queued, because later changes replace
    // job.run instead of altering this object.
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
      scheduleRuns();
      return run;
    },

    stop(thread: Thread) {
      // end deletes the plan from the map during this loop, which the iteration of a map allows.
      for (const plan of plans.values())
        if (plan.thread === thread) {
          plan.stopping.abort();
          end(plan, 'cancelled');
        }
    },

    isAtWork: (runId: string) => plans.has(runId),
    /** The user returns control of the computer, and the run continues. */
    handBack(runId: string, reason: 'done' | 'skipped' = 'done') {
      const plan = plans.get(runId);
      const handover = handovers.get(runId);
      // A run that was stopped in the meantime has no plan, so returning its computer does nothing
      // here.
      if (!plan || !handover) return;
      handovers.delete(runId);
      // The last message of the run is the one whose computer blocks may need to be settled.
      const asking = plan.thread.messages().findLast((message) => message.runId === runId);
      const settled = asking && releasedTakeoverComputerBlocks(asking.blocks, reason);
      if (settled) plan.thread.edit(asking.id, settled);
      plan.script = handover.next(reason);
      setStatus(plan, 'queued');
      emit(plan, 'computer.takeover.released');
      scheduleRuns();
    },

    /**
     * Id of the latest question that a text message answers. Secrets have their own input field.
     */
    lastOpenQuestion: (thread: Thread) =>
      [...questions].findLast(
        ([id, { ask }]) =>
          plans.has(thread.message(id)?.runId ?? '') && !ask.imageRequest && !isSecretAskBlock(ask),
      )?.[0],

    /** Answers a question and resumes its run. */
    answer(messageId: string, answer: Answer) {
      const question = questions.get(messageId);
      const plan = [...plans.values()].find(
        ({ job, thread }) => job.run.id === thread.message(messageId)?.runId,
      );
      // A stopped run can leave its question in the map. Its plan is gone, so the status is
      // undefined and the answer is refused as well.
      if (!question || plan?.job.run.status !== 'waiting_input')
        throw new ORPCError('CONFLICT', { message: 'This question is no longer open' });
      questions.delete(messageId);

      const { ask } = question;
      const changes = question.changesOnAnswer?.(answer.answer ?? '');
      // A secret is kept out of the thread: the card stores undefined, while the next script still
      // receives the real text.
      const kept: Answer = isSecretAskBlock(ask) ? { ...answer, answer: undefined } : answer;
      const blocks = plan.thread.message(messageId)?.blocks ?? [];
      // The block is found by identity, so the message must still hold the same ask object that
      // was posted.
      plan.thread.edit(
        messageId,
        blocks.map((block) =>
          block === ask ? { ...ask, ...changes, ...kept, status: 'answered' } : block,
        ),
      );
      // A dismissed question passes on the word dismissed, whatever answer came with it.
      plan.script = question.next(answer.dismissed ? 'dismissed' : (answer.answer ?? ''));
      setStatus(plan, 'queued');
      scheduleRuns();
      // Choosing takeover in a login recovery gives the client the ids that computer.takeover
      // compares before it grants control.
      if (!ask.loginRecovery || answer.answer !== 'takeover') return undefined;
      const { id: runId, botId } = plan.job.run;
      const { id: computerId } = world.computers.of(world.bots.get(botId)!);
      return { type: 'takeover', botId, computerId, runId, recoveryId: messageId } as const;
    },
  };
}
export type BotWork = ReturnType<typeof createBotWork>;
