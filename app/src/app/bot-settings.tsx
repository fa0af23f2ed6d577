export { BotSettingsScreen as default } from '../bots/settings/botSettingsScreen';
