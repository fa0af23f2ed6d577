export { BoardScreen as default } from '../tickets/boardScreen';
