export { BoardScreen as default } from '../tickets/ticketsScreen';
