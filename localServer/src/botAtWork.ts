import { randomUUID } from 'node:crypto';
import { appendTextSegment, appendToolCallSegment } from '@wemblix/client/thread';
import type { AskBlock, MessageBlock, ProductEventType } from '@wemblix/schema/thread';
import type { Tempo } from './tempo';
import type { Thread } from './thread';
import type { Job, World } from './world';

/** The work on a request, until it ends or needs input from the user. */
export type Script = (bot: BotAtWork, world: World) => Promise<Question | Handover | undefined>;
export interface Question {
  ask: AskBlock;
  /** Changes to the question once it is answered. */
  changesOnAnswer?(answer: string): Partial<AskBlock>;
  /** Returns the rest of the script. The answer is "dismissed" if the user gave none. */
  next(answer: string): Script;
}

/** Asks the user to take over the bot's computer. */
export interface Handover {
  atComputer: true;
  next(outcome: 'done' | 'skipped'): Script;
}

/** Makes the run fail with this message. */
export class WorkFailed extends Error {}

/** Splits a text into chunks of a few letters, like those of a language model. */
const PIECES = /\s*\S{1,6}|\s+$/gu;
/** Beats that any other step takes. */
const STEP = 40;

/** The actions of a script. Each emits the same events as a real bot. */
export function createBotAtWork(
  { run, prompt }: Job,
  name: string,
  thread: Thread,
  tempo: Tempo,
  signal: AbortSignal,
) {
  let blocks: MessageBlock[] = [];
  let written = '';
  const emit = (type: ProductEventType, payload: Record<string, unknown>) =>
    thread.happen({ type, botId: run.botId, runId: run.id, payload });

  return {
    name,
    prompt,
    botId: run.botId,
    threadId: thread.id,
    /** The content of the message so far. */
    blocks: () => blocks,

    async think() {
      emit('thread.meta', { activity: { thinking: true } });
      await tempo.pause(signal, STEP);
      await tempo.reach('thinking', signal);
      emit('thread.meta', { activity: { thinking: false } });
    },

    async use(tool: string, activity: string) {
      // A progress line would replace a text that isn't followed by a tool call yet.
      if (blocks.at(-1)?.kind !== 'text')
        emit('thread.progress', { text: written + activity, activity: true });
      await tempo.pause(signal, STEP);
      const executionId = randomUUID();
      emit('agent.tool.called', { name: tool, executionId });
      blocks = appendToolCallSegment(blocks, tool);
      await tempo.pause(signal, STEP);
      await tempo.reach('tool', signal);
      emit('agent.tool.completed', { executionId });
    },

    async say(markdown: string) {
      const pieces = markdown.match(PIECES) ?? [];
      const before = blocks;
      let said = '';
      for (const [index, piece] of pieces.entries()) {
        if (index === pieces.length >> 1) await tempo.reach('writing', signal);
        written += piece;
        said += piece;
        blocks = appendTextSegment(before, said);
        const change = index ? { delta: piece } : { text: written };
        emit('thread.progress', { ...change, streaming: true });
        await tempo.pause(signal);
      }
    },

    async delegate(helper: { name: string; task: string }, result: string) {
      const agent = { agentId: randomUUID(), ...helper };
      for (const progress of [undefined, 'Half of it is done']) {
        emit('thread.subagent', { ...agent, status: 'running', progress });
        await tempo.pause(signal, STEP);
      }
      const done = { ...agent, status: 'completed', result } as const;
      emit('thread.subagent', done);
      blocks = [...blocks, { kind: 'subagent', ...done }];
    },

    add(block: MessageBlock) {
      blocks = [...blocks, block];
    },
  };
}
export type BotAtWork = ReturnType<typeof createBotAtWork>;
