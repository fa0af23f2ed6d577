export { TeamConversationSettings as default } from '../../chatApps/teamConversationScreen';
