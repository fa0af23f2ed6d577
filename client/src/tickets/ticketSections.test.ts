/*
 * Checks the order of the ticket sections and the labels of known and unknown statuses.
 */
import { t } from '@wemblix/i18n';
import { aTicket } from '../testing';
import { boardSections, ticketStatusLabel } from '.';

test('orders sections like the board and keeps the order within a status', () => {
  // `toString` is inherited by every object, so a label lookup that isn't limited to own keys
  // would find a function. The tickets start in the wrong order on purpose.
  const [unknown, done, first, second] = [
    aTicket({ id: 'unknown', status: 'toString' as 'todo' }),
    aTicket({ id: 'done', status: 'done' }),
    aTicket({ id: 'first', status: 'todo' }),
    aTicket({ id: 'second', status: 'todo' }),
  ];
  expect(boardSections([unknown, done, first, second])).toEqual([
    { status: 'todo', tickets: [first, second] },
    { status: 'done', tickets: [done] },
    { status: 'toString', tickets: [unknown] },
  ]);
  expect(ticketStatusLabel('closed', t)).toBe("Won't do");
  expect(ticketStatusLabel('toString', t)).toBe('toString');
});
