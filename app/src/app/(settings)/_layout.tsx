export { SettingsLayout as default } from '../../settings/settingsLayout';
