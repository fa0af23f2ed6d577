export { parseSkillMd } from './skillDocument';
