/*
 * Tests the throttled reachability and the backoff for reloads on fake timers, which also drive
 * `performance.now()`. The module's state carries over from the first test to the second.
 */
import {
  noteServerAnswer,
  noteServerUnreachable,
  onServerReturn,
  steadyReachable,
} from './reachability';

jest.useFakeTimers();

test('throttles changes if the server is only reachable at times', () => {
  const heard: boolean[] = [];
  steadyReachable.subscribe(() => heard.push(steadyReachable.get()));
  for (let time = 0; time < 9000; time += 100) {
    noteServerUnreachable();
    noteServerAnswer(200);
    jest.advanceTimersByTime(100);
  }
  // The first return shows at once, the next only 5000 ms later. The last one is still waiting
  // when the loop ends.
  expect(heard).toEqual([false, true, false, true, false]);
  jest.advanceTimersByTime(5000);
  expect(heard.at(-1)).toBe(true);
});

test('backs off if each reload makes the server unreachable again', () => {
  const start = performance.now();
  const loads: number[] = [];
  const stop = onServerReturn(() => {
    loads.push(Math.round((performance.now() - start) / 1000));
    setTimeout(noteServerUnreachable, 500);
  });
  const pass = (seconds: number) => {
    for (let time = 0; time < seconds; time += 1) {
      jest.advanceTimersByTime(1000);
      noteServerAnswer(200);
    }
  };
  noteServerUnreachable();
  pass(200);
  // Pauses double from 10 to 60 seconds, giving loads at about 1, 11, 31, 71, 131 and 191 seconds.
  expect(loads.length).toBeGreaterThan(3);
  expect(loads.length).toBeLessThan(8);
  stop();
});
