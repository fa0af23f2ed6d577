import { randomUUID } from 'node:crypto';
import { appendTextSegment, appendToolCallSegment } from '@wemblix/client/thread';
import type { AskBlock, MessageBlock, ProductEventType } from '@wemblix/schema/thread';
import type { Tempo } from './tempo';
import type { Thread } from './thread';
import type { Job, World } from './world';

/** What a bot does for a request, up to its end or to a question. */
export type Script = (bot: BotAtWork, world: World) => Promise<Question | Handover | undefined>;
export interface Question {
  ask: AskBlock;
  /** What else the question shows once it is answered. */
  settled?(answer: string): Partial<AskBlock>;
  /** What the bot does once it knows; "dismissed" when nobody answered. */
  next(answer: string): Script;
}

/** The user has to do something at the bot's computer before the bot can go on. */
export interface Handover {
  atComputer: true;
  next(outcome: 'done' | 'skipped'): Script;
}

/** The run fails with this text. */
export class WorkFailed extends Error {}

/** A few letters at a time, as models write. */
const PIECES = /\s*\S{1,6}|\s+$/gu;
/** The beats that everything else takes. */
const STEP = 40;

/** The hands of a bot: each move tells the thread what a real one would. */
export function createBotAtWork(
  { run, prompt }: Job,
  name: string,
  thread: Thread,
  tempo: Tempo,
  signal: AbortSignal,
) {
  let blocks: MessageBlock[] = [];
  let written = '';
  const tell = (type: ProductEventType, payload: Record<string, unknown>) =>
    thread.happen({ type, botId: run.botId, runId: run.id, payload });

  return {
    name,
    prompt,
    botId: run.botId,
    threadId: thread.id,
    /** The message as far as it has come. */
    blocks: () => blocks,

    async think() {
      tell('thread.meta', { activity: { thinking: true } });
      await tempo.pause(signal, STEP);
      await tempo.reach('thinking', signal);
      tell('thread.meta', { activity: { thinking: false } });
    },

    async use(tool: string, activity: string) {
      // A line about the work would take the place of a text that no tool call has closed yet.
      if (blocks.at(-1)?.kind !== 'text')
        tell('thread.progress', { text: written + activity, activity: true });
      await tempo.pause(signal, STEP);
      const executionId = randomUUID();
      tell('agent.tool.called', { name: tool, executionId });
      blocks = appendToolCallSegment(blocks, tool);
      await tempo.pause(signal, STEP);
      await tempo.reach('tool', signal);
      tell('agent.tool.completed', { executionId });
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
        tell('thread.progress', { ...change, streaming: true });
        await tempo.pause(signal);
      }
    },

    async delegate(helper: { name: string; task: string }, result: string) {
      const agent = { agentId: randomUUID(), ...helper };
      for (const progress of [undefined, 'Half of it is done']) {
        tell('thread.subagent', { ...agent, status: 'running', progress });
        await tempo.pause(signal, STEP);
      }
      const done = { ...agent, status: 'completed', result } as const;
      tell('thread.subagent', done);
      blocks = [...blocks, { kind: 'subagent', ...done }];
    },

    add(block: MessageBlock) {
      blocks = [...blocks, block];
    },
  };
}
export type BotAtWork = ReturnType<typeof createBotAtWork>;
