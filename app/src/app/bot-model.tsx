export { BotModelScreen as default } from '../bots/settings/botModelScreen';
