/*
 * Feeds UTF-8 bytes to the stream parser and checks which events reach its callback. Each case
 * builds its own reader, because a parser holds the bytes of an unfinished frame between calls.
 * The limit counts bytes, so the limit tests use ASCII text, where string length and byte length
 * agree.
 */
import { createEventFrames, type StreamEvent } from './eventFrames';

const bytes = (text: string) => new TextEncoder().encode(text);
const frameOf = (event: object) => `event: message\ndata: ${JSON.stringify({ json: event })}\n\n`;

function reader(limit?: number) {
  const events: StreamEvent[] = [];
  const read = createEventFrames((event) => events.push(event), limit);
  return { events, read };
}

test('parses events that are split at any byte', () => {
  // The accented letter takes two bytes and the emoji four, so small chunks cut through
  // characters. They survive because only complete frames are decoded.
  const stream = bytes(frameOf({ type: 'a', text: 'é😀' }) + frameOf({ type: 'b' }));
  for (let size = 1; size <= stream.length; size += 1) {
    const { events, read } = reader();
    for (let start = 0; start < stream.length; start += size)
      read(stream.subarray(start, start + size));
    expect(events).toEqual([{ type: 'a', text: 'é😀' }, { type: 'b' }]);
  }
});

test('joins the data lines of a frame and ignores frames without an event', () => {
  const { events, read } = reader();
  // Data lines are trimmed and joined without a separator, so the carriage returns drop out and
  // the payload becomes {"json":{"type":"a"}}.
  read(bytes('data: {"json":{"ty\r\ndata:pe":"a"}}\r\n\n'));
  read(bytes(': comment\n\ndata: [DONE]\n\ndata: {broken\n\ndata: null\n\n\n\n'));
  read(
    bytes(frameOf({ type: 'heartbeat' }) + frameOf({ text: 'no type' }) + frameOf({ type: 'b' })),
  );
  expect(events).toEqual([{ type: 'a' }, { type: 'b' }]);
});

test('throws for a frame above the limit, after passing on earlier events', () => {
  const frame = frameOf({ type: 'a' });
  const exact = reader(frame.length);
  exact.read(bytes(frame.slice(0, 5)));
  exact.read(bytes(frame.slice(5) + frame));
  expect(exact.events).toHaveLength(2);

  const tooShort = reader(frame.length);
  // The space counts as the first byte of the second frame, which is then one byte above the
  // limit.
  expect(() => tooShort.read(bytes(`${frame} ${frame}`))).toThrow(RangeError);
  expect(tooShort.events).toHaveLength(1);
});

test('buffers up to 16 MiB of an incomplete frame', () => {
  const { read } = reader();
  const chunk = new Uint8Array(1024 * 1024).fill(120);
  // These chunks have no line feed, so 16 × 1,048,576 = 16,777,216 bytes are held, exactly the
  // limit. One more byte throws.
  for (let count = 0; count < 16; count += 1) read(chunk);
  expect(() => read(bytes('x'))).toThrow('Thread SSE frame exceeds 16777216 bytes');
});
