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
export { type Conversation, conversationId, conversationKey } from './conversationKey';
export {
  isSavedInbox,
  isSavedThread,
  type SavedInbox,
  savedInbox,
  savedThreadSnapshot,
} from './savedChat';
