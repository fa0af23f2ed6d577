/*
 * Checks the measures of the message column with numbers that can be worked out by hand from its
 * 20-point gutters.
 */
import type { MessageBlock } from '@wemblix/schema/thread';
import {
  messageRowLayout,
  threadCardWidth,
  threadColumnPadding,
  threadHeaderClearance,
} from './threadMetrics';

const text: MessageBlock = { kind: 'text', text: 'a' };
const secret: MessageBlock = { kind: 'ask', text: 'Sure?', input: 'secret' };
const handoff: MessageBlock = { kind: 'handoff', fromBotId: 'a', toBotId: 'b', text: 'Go on' };
const app: MessageBlock = {
  kind: 'app_connect',
  provider: 'mail',
  name: 'Mail',
  description: '',
  logo: null,
  status: 'pending',
};

// A 400-point column leaves 360 between the gutters, and 90% of that is 324.
test.each([
  ['text', [text], [undefined, '90%', false, 324]],
  ['a secret', [secret], ['100%', '100%', true, 360]],
  ['an event', [handoff], ['100%', '100%', false, 360]],
  ['a connection', [text, app], ['90%', '90%', true, 324]],
])('the widths of a message with %s', (_, blocks, [width, maxWidth, menuFullWidth, menuMaxWidth]) =>
  expect(messageRowLayout(blocks, 400)).toEqual({
    width,
    maxWidth,
    menuFullWidth,
    menuMaxWidth,
  }),
);

test('messages keep their margins', () => {
  expect(threadColumnPadding({ left: 12, right: 30 }, false)).toEqual({
    paddingStart: 32,
    paddingEnd: 50,
  });
  // Right-to-left swaps the sides: the start is now 20 + 30.
  expect(threadColumnPadding({ left: 12, right: 30 }, true)).toEqual({
    paddingStart: 50,
    paddingEnd: 32,
  });
  expect(threadHeaderClearance(0)).toEqual({ padding: 8, anchor: 24, minHeight: 0 });
  // 100 - 10 + 14 gives 104, and a jump's target gets 20 more.
  expect(threadHeaderClearance(100)).toEqual({ padding: 104, anchor: 124, minHeight: 104 });
  // 500 would give 414 and is capped at 340; 30 is narrower than the gutters and yields 0 instead
  // of a negative width.
  expect([400, 500, 30].map(threadCardWidth)).toEqual([324, 340, 0]);
});
