export {
  buildMessageContextMenu,
  type ContextMenuEntry,
  messageMenuReaction,
  messageMenuReactionId,
  messageMenuSymbols,
} from './contextMenu';
