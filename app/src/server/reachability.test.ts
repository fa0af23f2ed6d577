import { noteServerAnswer, noteServerUnreachable, steadyReachable } from './reachability';

jest.useFakeTimers();

test('screens hear now and then of a server that comes and goes', () => {
  const heard: boolean[] = [];
  steadyReachable.subscribe(() => heard.push(steadyReachable.get()));
  for (let time = 0; time < 9000; time += 100) {
    noteServerUnreachable();
    noteServerAnswer(200);
    jest.advanceTimersByTime(100);
  }
  expect(heard).toEqual([false, true, false, true, false]);
  jest.advanceTimersByTime(5000);
  expect(heard.at(-1)).toBe(true);
});
