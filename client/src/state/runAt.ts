import { serverNow } from './serverClock';

/** The maximum delay of `setTimeout`. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** Calls `action` at a time of the server's clock. Returns a function that cancels it. */
export function runAt(time: number, action: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    const left = time - serverNow();
    timer =
      left > LONGEST_TIMER_MS
        ? setTimeout(wait, LONGEST_TIMER_MS)
        : setTimeout(action, Math.max(0, left));
  };
  wait();
  return () => clearTimeout(timer);
}
