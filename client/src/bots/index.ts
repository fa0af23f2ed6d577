export { BOT_MESSAGE_MAX_LENGTH, clampBotMessage } from './botMessages';
