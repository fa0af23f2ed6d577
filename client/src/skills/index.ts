export { skillDisplayName } from './skillNames';
export { skillTemplate } from './skillTemplate';
