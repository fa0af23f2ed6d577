export { SkillScreen as default } from '../../skills/skillScreen';
