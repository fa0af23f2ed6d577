/*
 * Times how applying events to a thread scales and returns two ratios, each with a goal. The first
 * compares the same bot turns in a long and a short thread. The second compares one long streamed
 * reply with a loop that only joins its text. Both sides of a ratio run on the same machine, so
 * its speed largely cancels out.
 */
import type { ProductEvent, ThreadSnapshot } from '@wemblix/schema/thread';
import { aMessage, anEvent, aThread } from '../src/testing';
import { leastTime } from '../src/testing/leastTime';
import { applyMobileThreadEvent } from '../src/thread';

// The cost of an event must not grow with the thread, nor with the text streamed so far.

const applyAll = (thread: ThreadSnapshot, events: readonly ProductEvent[]) =>
  events.reduce(applyMobileThreadEvent, thread);

const progress = (delta: string) => ({ type: 'thread.progress', payload: { delta } }) as const;

/** A bot streams text, calls a tool, streams more text, and sends its reply. */
function turn(number: number): ProductEvent[] {
  const runId = `run-${number}`;
  const blocks = [{ kind: 'text', text: 'Looking. Found it.' }];
  const events = [
    ...['Look', 'ing', '. '].map(progress),
    { type: 'agent.tool.called', payload: { name: 'web_search' } } as const,
    ...['Found', ' it', '.'].map(progress),
    { type: 'thread.message.created', payload: { messageId: runId, blocks } } as const,
  ];
  // A turn has 8 events, so turn 0 takes 10,000 to 10,007 and turn 1 starts at 10,008. The base
  // stays above the messages of the thread, which are numbered up to 5,000.
  const seq = 10_000 + number * events.length;
  return events.map((event, index) => anEvent({ ...event, runId, seq: seq + index }));
}

function timeOfTurns(length: number): number {
  const messages = Array.from({ length }, (_, index) => aMessage({ seq: index + 1 }));
  // Turn 0 goes into the function that builds the thread; turns 1 to 12, 96 events, go into the
  // one that receives it.
  const [first = [], ...turns] = Array.from({ length: 13 }, (_, number) => turn(number));
  const events = turns.flat();
  return leastTime(
    1000,
    (thread) => applyAll(thread, events),
    () => applyAll(aThread({ messages: [...messages] }), first),
  );
}

/** The minimum work for the same result. */
function concatenate(thread: ThreadSnapshot, events: readonly ProductEvent[]): ThreadSnapshot {
  let result = thread;
  let text = '';
  for (const { seq, payload } of events) {
    text += payload.delta;
    const message = aMessage({ seq, role: 'bot', blocks: [{ kind: 'progress', text }] });
    result = { ...result, cursor: seq, messages: [message] };
  }
  return result;
}

export default async function threadEvents() {
  const chunks = Array.from({ length: 10_000 }, (_, index) =>
    anEvent({ ...progress(`word ${index} `), runId: 'run', seq: index + 1 }),
  );
  // Serializing reads the whole text, so both sides also pay for joining pieces that an engine may
  // have left unjoined while appending.
  const timeOfReply = (apply: typeof applyAll) =>
    leastTime(
      50,
      (thread) => JSON.stringify(apply(thread, chunks)),
      () => aThread(),
    );
  return [
    {
      name: 'an event in a thread of 5,000 vs. 50 messages',
      ratio: timeOfTurns(5000) / timeOfTurns(50),
      goal: 2,
    },
    {
      name: 'a reply streamed in 10,000 chunks vs. concatenating them',
      ratio: timeOfReply(applyAll) / timeOfReply(concatenate),
      goal: 10,
    },
  ];
}
