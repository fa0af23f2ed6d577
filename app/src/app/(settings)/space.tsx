export { SpaceSettingsScreen as default } from '../../spaces/spaceSettingsScreen';
