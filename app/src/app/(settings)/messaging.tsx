export { MessagingSettings as default } from '../../chatApps/chatAppsScreen';
