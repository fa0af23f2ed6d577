export { BotProfile as default } from '../bots/botProfileScreen';
