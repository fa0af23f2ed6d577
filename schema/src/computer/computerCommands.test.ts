/*
 * Checks how command updates are merged and which exact bytes the terminal frames contain.
 */
import {
  type ComputerCommand,
  encodeTerminalInput,
  encodeTerminalResize,
  foldComputerCommands,
} from './computerCommands';

const state = (executionId: string, status: ComputerCommand['status'], output: string) =>
  ({
    executionId,
    status,
    output,
    kind: 'shell',
    command: 'ls',
    cwd: '/',
    exitCode: null,
  }) as const;

test("a late update doesn't reopen a finished command, and commands keep their order", () => {
  // For "a", the late 'running' update is dropped after 'done'; for "b", b2 replaces b1 without
  // changing its position.
  const commands = [
    state('a', 'running', 'a1'),
    state('b', 'running', 'b1'),
    state('a', 'done', 'a2'),
    state('a', 'running', 'late'),
    state('b', 'running', 'b2'),
  ];
  expect(foldComputerCommands(commands).map(({ output }) => output)).toEqual(['a2', 'b2']);
});

// The length counts UTF-8 bytes, so "é" has length 2. Sizes are rounded and limited: 24.5 gives
// 25, 0 and NaN give 1, and 5000 gives 1000, which is 3 * 256 + 232.
test.each([
  [encodeTerminalInput(''), [0, 0, 0, 0, 0]],
  [encodeTerminalInput('é'), [0, 0, 0, 0, 2, 0xc3, 0xa9]],
  [encodeTerminalResize(80.4, 24.5), [1, 0, 0, 0, 4, 0, 80, 0, 25]],
  [encodeTerminalResize(0, 5000), [1, 0, 0, 0, 4, 0, 1, 3, 232]],
  [encodeTerminalResize(Number.NaN, 300), [1, 0, 0, 0, 4, 0, 1, 1, 44]],
])('the terminal frame %j', (frame, bytes) => {
  expect([...frame]).toEqual(bytes);
});
