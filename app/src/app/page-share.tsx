export { PageShareScreen as default } from '../pages/pageShareScreen';
