export { extractSupportFolio, formatSupportFolio } from './supportFolio';
export {
  BOARD_COLUMN_STATUSES,
  boardSections,
  type TicketSection,
  ticketStatusLabel,
} from './ticketSections';
