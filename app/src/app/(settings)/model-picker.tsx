export { SettingsModelPickerScreen as default } from '../../models/modelPickerScreen';
