/*
 * Checks how a bot is found by id or name, and how message length and reply chains are limited.
 */
import { aBot } from '../testing';
import {
  botMessageHopExhausted,
  botMessageMaxHops,
  clampBotMessage,
  nextBotMessageHop,
  resolveBotAddress,
} from './botMessages';

const named = (id: string, name: string) => aBot({ id, name });
// An unknown id fails even beside a valid name. `MAX` equals no name exactly and fits bots 1 and 2
// alike, so it finds none, while `ANN` fits only bot 3.
test.each([
  [{ botId: ' 2 ', name: 'Max' }, '2'],
  [{ botId: '9', name: 'Max' }, undefined],
  [{ name: ' max ' }, '2'],
  [{ name: 'MAX' }, undefined],
  [{ name: 'ANN' }, '3'],
  [{ botId: ' ', name: '' }, undefined],
])('resolves %j to bot %s', (address, id) => {
  const bots = [named('1', 'Max'), named('2', 'max'), named('3', 'Ann')];
  expect(resolveBotAddress(bots, address)?.id).toBe(id);
});

test('limits the length of messages and of their chains', () => {
  expect(clampBotMessage(` ${'x'.repeat(8000)} `)).toBe('x'.repeat(8000));
  expect(clampBotMessage('x'.repeat(8001))).toBe(`${'x'.repeat(7999)}…`);
  // The cut after 7999 units would split the first emoji, so all of it goes.
  expect(clampBotMessage(`${'x'.repeat(7998)}😀😀`)).toBe(`${'x'.repeat(7998)}…`);

  expect([undefined, 0, -1, 1.5, 1, 6].map((hop) => nextBotMessageHop(hop))).toEqual([
    ...[1, 1, 1, 1, 2, 7],
  ]);
  expect([6, 7].map(botMessageHopExhausted)).toEqual([false, true]);
  // Anything but a whole number from 1 up falls back to 6.
  const limits = ['', '0', '2.5', 'many', ' 3 '].map((setting) => {
    process.env.BOT_MESSAGE_MAX_HOPS = setting;
    return botMessageMaxHops();
  });
  delete process.env.BOT_MESSAGE_MAX_HOPS;
  expect(limits).toEqual([6, 6, 6, 6, 3]);
});
