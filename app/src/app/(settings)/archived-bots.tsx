export { ArchivedBots as default } from '../../chats/archivedChatsScreen';
