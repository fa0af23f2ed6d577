export { SearchSheet as default } from '../search/searchSheet';
