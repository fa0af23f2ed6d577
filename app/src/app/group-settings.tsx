export { GroupSettingsScreen as default } from '../groups/groupSettingsScreen';
