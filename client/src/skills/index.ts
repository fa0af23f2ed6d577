export { parseSkillMd } from './skillDocument';
export { skillDisplayName } from './skillNames';
export { skillTemplate } from './skillTemplate';
