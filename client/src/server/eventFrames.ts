/** Limit for a procedure's response and for a single frame of an event stream. */
export const MAX_MOBILE_RPC_RESPONSE_BYTES = 16_777_216;

export interface StreamEvent {
  type: string;
  [field: string]: unknown;
}

const LINE_FEED = 10;

/**
 * Parses the chunks of an event stream. A frame ends with an empty line and may span any number of
 * chunks. Throws if a frame exceeds the limit.
 */
export function createEventFrames(
  onEvent: (event: StreamEvent) => void,
  limit = MAX_MOBILE_RPC_RESPONSE_BYTES,
): (chunk: Uint8Array) => void {
  let held = new Uint8Array(1024);
  let heldSize = 0;
  const decoder = new TextDecoder();

  const hold = (bytes: Uint8Array) => {
    const size = heldSize + bytes.length;
    if (size > held.length) {
      const grown = new Uint8Array(Math.min(limit, Math.max(size, held.length * 2)));
      grown.set(held.subarray(0, heldSize));
      held = grown;
    }
    held.set(bytes, heldSize);
    heldSize = size;
  };
  const checkSize = (size: number) => {
    if (size > limit) throw new RangeError(`Thread SSE frame exceeds ${limit} bytes`);
  };

  return (chunk) => {
    let start = 0;
    for (let at = chunk.indexOf(LINE_FEED); at >= 0; at = chunk.indexOf(LINE_FEED, at + 1)) {
      const previous = at > start ? chunk[at - 1] : held[heldSize - 1];
      if (previous !== LINE_FEED) continue;
      checkSize(heldSize + at + 1 - start);
      let frame = chunk.subarray(start, at + 1);
      if (heldSize) {
        hold(frame);
        frame = held.subarray(0, heldSize);
      }
      heldSize = 0;
      start = at + 1;
      const event = eventOfFrame(decoder.decode(frame));
      if (event) onEvent(event);
    }
    checkSize(heldSize + chunk.length - start);
    hold(chunk.subarray(start));
  };
}

function eventOfFrame(frame: string): StreamEvent | null {
  const payload = frame
    .split('\n')
    .filter((line) => line.startsWith('data:'))
    .map((line) => line.slice('data:'.length).trim())
    .join('');
  if (!payload || payload === '[DONE]') return null;
  try {
    const event = Object(JSON.parse(payload)).json;
    return event?.type && event.type !== 'heartbeat' ? event : null;
  } catch {
    return null;
  }
}
