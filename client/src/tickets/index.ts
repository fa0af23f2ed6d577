export {
  BOARD_COLUMN_STATUSES,
  boardSections,
  type TicketSection,
  ticketStatusLabel,
} from './ticketSections';
