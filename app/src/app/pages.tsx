export { PagesScreen as default } from '../pages/pagesScreen';
