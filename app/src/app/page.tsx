export { PageScreen as default } from '../pages/pageScreen';
