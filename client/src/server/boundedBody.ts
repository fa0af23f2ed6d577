import { type RequestDeadline, withAbort } from './retry';

export class ResponseBodyTooLargeError extends Error {
  override readonly name = 'ResponseBodyTooLargeError';

  constructor(limit: number) {
    super(`Response body exceeds ${limit} bytes`);
  }
}

/** Cancels an unread response body. Never rejects. */
export async function cancelResponseBody(response: Response): Promise<void> {
  try {
    await response.body?.cancel();
  } catch {
    // The body has ended, or is locked by another reader.
  }
}

/** React Native's error for an interrupted response isn't recognizable as a network error. */
async function readChunk(
  reader: ReadableStreamDefaultReader<Uint8Array>,
): Promise<ReadableStreamReadResult<Uint8Array>> {
  try {
    return await reader.read();
  } catch (cause) {
    throw new Error('Network request failed', { cause });
  }
}

export interface BodyBounds {
  maxBytes: number;
  /** Replaces the default error message. */
  tooLargeMessage?: string;
}

const tooLarge = ({ maxBytes, tooLargeMessage }: BodyBounds) =>
  tooLargeMessage ? new Error(tooLargeMessage) : new ResponseBodyTooLargeError(maxBytes);

/** Reads a response body of at most `maxBytes`. Calls `renew` before each chunk. */
export async function readResponseWithin(
  response: Response,
  { signal, renew, ...bounds }: BodyBounds & Partial<Pick<RequestDeadline, 'signal' | 'renew'>>,
): Promise<Uint8Array> {
  if (Number(response.headers.get('content-length')) > bounds.maxBytes) {
    void cancelResponseBody(response);
    throw tooLarge(bounds);
  }
  return readBoundedResponseBytes(response, {
    ...bounds,
    read(chunk) {
      renew?.();
      return signal ? withAbort(chunk, signal, 'Request aborted') : chunk;
    },
  });
}

/**
 * Like `readResponseWithin`, but ignores the declared length. `read` wraps the promise of each chunk.
 */
export async function readBoundedResponseBytes(
  response: Response,
  { read, ...bounds }: BodyBounds & { read<Chunk>(chunk: Promise<Chunk>): Promise<Chunk> },
): Promise<Uint8Array> {
  const reader = response.body?.getReader();
  if (!reader) {
    const bytes = new Uint8Array(await read(response.arrayBuffer()));
    if (bytes.length > bounds.maxBytes) throw tooLarge(bounds);
    return bytes;
  }
  const chunks: Uint8Array[] = [];
  let size = 0;
  try {
    for (;;) {
      const { done, value } = await read(readChunk(reader));
      if (done) break;
      size += value.length;
      if (size > bounds.maxBytes) throw tooLarge(bounds);
      chunks.push(value);
    }
  } catch (error) {
    reader.cancel(error).catch(() => {});
    throw error;
  } finally {
    reader.releaseLock();
  }
  const bytes = new Uint8Array(size);
  let position = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, position);
    position += chunk.length;
  }
  return bytes;
}

/** Parses a JSON body. Rejects with a `SyntaxError` if it is invalid. */
export async function readBoundedJsonResponse(
  response: Response,
  limit: number,
  signal?: AbortSignal,
  renew?: () => void,
): Promise<unknown> {
  if (!Number.isSafeInteger(limit) || limit <= 0)
    throw new Error('Response body limit must be a positive integer');
  const bytes = await readResponseWithin(response, { maxBytes: limit, signal, renew });
  return JSON.parse(new TextDecoder().decode(bytes));
}

/** Parses a JSON object; an invalid body gives an empty object. */
export async function readJsonObjectWithin(
  response: Response,
  bounds: BodyBounds & { signal?: AbortSignal },
): Promise<Record<string, unknown>> {
  const bytes = await readResponseWithin(response, bounds);
  try {
    return Object(JSON.parse(new TextDecoder().decode(bytes)));
  } catch {
    return {};
  }
}
