export { uniqueItems as uniquePages } from '../state';
export {
  PAGE_PREVIEW_RATIO,
  type PageCardState,
  type PageChat,
  type PageLoadProblem,
  type PageReadFailure,
  pageCardState,
  pageChat,
  pageLoadProblem,
  pagePreviewLayout,
  pageReadFailure,
} from './pageCardState';
export {
  newestPageCards,
  pageCardSuperseded,
  pageLinksAsTitles,
  pageReply,
  pageReplyTargetId,
} from './pageCards';
export { PAGE_RUNTIME_PATH, type PageDocumentOptions, pageViewerDocument } from './pageDocument';
export {
  PAGE_COPY_MAX_LENGTH,
  type PageCopyRequest,
  pageCopyRequest,
  pageCopyResult,
  pageLinkRequest,
  pageMessage,
  pageReplyRequest,
  pageReplyText,
} from './pageMessages';
export {
  createPageTaps,
  type PageTaps,
  pageActionAllowed,
  pageTapStart,
  type TouchPoint,
} from './pageTaps';
