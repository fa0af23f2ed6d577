/** Runs a task after all tasks that were queued before it. Settles like the task. */
export type SerialQueue = <Result>(task: () => Result | Promise<Result>) => Promise<Result>;

/**
 * Runs tasks one after another. A task that hangs delays the next one by at most `stallCapMs`. With
 * `Infinity`, tasks never overlap.
 */
export function createSerialQueue(stallCapMs = 10_000): SerialQueue {
  let tail: Promise<void> = Promise.resolve();
  return (task) => {
    const outcome = tail.then(task);
    tail = tail.then(() => settledOrStalled(outcome, stallCapMs));
    return outcome;
  };
}

const settledOrStalled = (outcome: Promise<unknown>, stallCapMs: number) =>
  new Promise<void>((resolve) => {
    const timer = Number.isFinite(stallCapMs) ? setTimeout(resolve, stallCapMs) : undefined;
    const settled = () => {
      clearTimeout(timer);
      resolve();
    };
    outcome.then(settled, settled);
  });

/** Creates a queue for each chat. Tasks of different chats don't wait for each other. */
export function createChatQueues(stallCapMs?: number) {
  const queues = new Map<string, SerialQueue>();
  return <Result>(chatKey: string, task: () => Result | Promise<Result>): Promise<Result> => {
    let queue = queues.get(chatKey);
    if (!queue) {
      queue = createSerialQueue(stallCapMs);
      queues.set(chatKey, queue);
    }
    return queue(task);
  };
}
