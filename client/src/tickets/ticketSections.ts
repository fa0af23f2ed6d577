import type { MessageKey, t as translate } from '@wemblix/i18n';
import { TICKET_STATUSES, type Ticket, type TicketStatus } from '@wemblix/schema/spaces';

/** From left to right. */
export const BOARD_COLUMN_STATUSES = TICKET_STATUSES;

const LABELS: Readonly<Record<TicketStatus, MessageKey>> = {
  todo: 'To do',
  doing: 'In progress',
  review: 'In review',
  blocked: 'Blocked',
  done: 'Done',
  closed: "Won't do",
};

/** A status that only the server knows is returned unchanged. */
export const ticketStatusLabel = (status: string, t: typeof translate): string =>
  Object.hasOwn(LABELS, status) ? t(LABELS[status as TicketStatus]) : status;

export interface TicketSection {
  status: TicketStatus;
  tickets: Ticket[];
}

/** Statuses that only the server knows come last. */
export const boardSections = (tickets: readonly Ticket[]): TicketSection[] =>
  [...new Set([...BOARD_COLUMN_STATUSES, ...tickets.map(({ status }) => status)])]
    .map((status) => ({
      status,
      tickets: tickets.filter((ticket) => ticket.status === status),
    }))
    .filter((section) => section.tickets.length > 0);
