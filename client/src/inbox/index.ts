export { activityPreview } from './activityPreview';
export {
  type ChatDirectory,
  createChatDirectory,
  findChat,
  type Moment,
  withOutline,
} from './chatDirectory';
export { takeReply } from './directoryReplies';
export {
  type ChatKind,
  chatRecord,
  chatRoute,
  chatTarget,
  type InboxBot,
  type InboxChat,
  type InboxGroup,
  type InboxSpace,
  type SpaceContent,
} from './inboxChats';
export {
  canDeleteInboxSpace,
  deleteSpaceTitle,
  homeInboxItems,
  type InboxItem,
  type InboxSignal,
  inboxHasNoChats,
  inboxItemKey,
  inboxNeedsCreateHint,
  inboxSignal,
  type SectionHeading,
  type SpaceHeading,
  shareInboxItems,
  spaceInboxItems,
} from './inboxItems';
export { retainInboxValue } from './retainValue';
export {
  type AskedChanges,
  applyAskedChanges,
  applyUnreadOverrides,
  INBOX_ROW_ACTIONS,
  type InboxRowAction,
  inboxRowActionList,
  withoutArchiving,
} from './rowActions';
export {
  botRowTexts,
  botStateText,
  type ChatRowTexts,
  filterBots,
  formatThreadTime,
  groupRowTexts,
  previewSnippet,
} from './rowTexts';
export { groupBotsForSidebar, type SidebarGroup } from './sidebarGroups';
export {
  estimateContentHeight,
  estimateRowLayout,
  type JumpDirection,
  jumpOffset,
  type OffscreenUnreads,
  offscreenUnreads,
  type RowLayout,
  type VisibleRange,
  visibleRange,
} from './unreadJump';
