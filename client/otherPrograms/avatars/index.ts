export { notificationAvatarSource, type PicturedBot } from './notificationAvatar';
