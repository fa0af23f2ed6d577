export { SkillsScreen as default } from '../../skills/skillsScreen';
