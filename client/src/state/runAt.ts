import { serverNow } from './serverClock';

/** The longest time that a timer can wait. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** Runs `action` once it is `time` on the server, however far off, unless the returned function is called. */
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
