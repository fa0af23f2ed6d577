export { skillDisplayName } from './skillNames';
