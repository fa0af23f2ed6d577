import type { ProductEvent, ThreadSnapshot } from '@wemblix/schema/thread';
import { aMessage, anEvent, aThread } from '../src/testing';
import { leastTime } from '../src/testing/leastTime';
import { applyMobileThreadEvent } from '../src/thread';

// What a live event costs: it must not grow with the thread, nor with the text that has streamed in.

const apply = (thread: ThreadSnapshot, events: readonly ProductEvent[]) =>
  events.reduce(applyMobileThreadEvent, thread);

const writing = (delta: string) => ({ type: 'thread.progress', payload: { delta } }) as const;

/** A bot writes, calls a tool, writes on, and sends its reply. */
function turn(number: number): ProductEvent[] {
  const runId = `run-${number}`;
  const blocks = [{ kind: 'text', text: 'Looking. Found it.' }];
  const events = [
    ...['Look', 'ing', '. '].map(writing),
    { type: 'agent.tool.called', payload: { name: 'web_search' } } as const,
    ...['Found', ' it', '.'].map(writing),
    { type: 'thread.message.created', payload: { messageId: runId, blocks } } as const,
  ];
  const seq = 10_000 + number * events.length;
  return events.map((event, index) => anEvent({ ...event, runId, seq: seq + index }));
}

function timeOfTurns(length: number): number {
  const messages = Array.from({ length }, (_, index) => aMessage({ seq: index + 1 }));
  const [first = [], ...turns] = Array.from({ length: 13 }, (_, number) => turn(number));
  const events = turns.flat();
  return leastTime(
    1000,
    (thread) => apply(thread, events),
    () => apply(aThread({ messages: [...messages] }), first),
  );
}

function byHand(thread: ThreadSnapshot, events: readonly ProductEvent[]): ThreadSnapshot {
  let written = thread;
  let text = '';
  for (const { seq, payload } of events) {
    text += payload.delta;
    const message = aMessage({ seq, role: 'bot', blocks: [{ kind: 'progress', text }] });
    written = { ...written, cursor: seq, messages: [message] };
  }
  return written;
}

export default async function threadEvents() {
  const pieces = Array.from({ length: 10_000 }, (_, index) =>
    anEvent({ ...writing(`word ${index} `), runId: 'run', seq: index + 1 }),
  );
  const timeOfReply = (write: typeof apply) =>
    leastTime(
      50,
      (thread) => JSON.stringify(write(thread, pieces)),
      () => aThread(),
    );
  return [
    {
      name: 'a live event in a thread of 5,000 messages, against one of 50',
      ratio: timeOfTurns(5000) / timeOfTurns(50),
      goal: 2,
    },
    {
      name: 'a reply streamed in 10,000 pieces, against joining them by hand',
      ratio: timeOfReply(apply) / timeOfReply(byHand),
      goal: 10,
    },
  ];
}
