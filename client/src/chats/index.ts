export {
  type ChatRoute,
  notificationOpenTarget,
  notificationOpenTargetFromLink,
  type ThreadSpaceRequest,
  type ThreadSpaceState,
  threadRouteId,
  threadRouteSpaceOnFocus,
  threadSpaceRequest,
  threadSpaceSwitchResult,
} from './chatRoutes';
export { confirmedBotFields, confirmedGroupFields } from './confirmedFields';
export { type Conversation, conversationId, conversationKey } from './conversationKey';
export {
  isSavedInbox,
  isSavedThread,
  LISTED_BOT_FIELDS,
  LISTED_GROUP_FIELDS,
  type SavedInbox,
  savedInbox,
  savedThreadSnapshot,
  smallerInbox,
} from './savedChat';
