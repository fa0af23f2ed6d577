/** Runs the task after those queued before it, and gives back the task's own outcome. */
export type SerialQueue = <Result>(task: () => Result | Promise<Result>) => Promise<Result>;

/**
 * Runs tasks one after another. One that hangs holds up the next for at most `stallCapMs`; without
 * a cap (`Infinity`) two tasks never overlap.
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

/** A queue for each chat: one chat's tasks keep their order and never wait for another chat. */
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
