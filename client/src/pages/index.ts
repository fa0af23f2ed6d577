export {
  newestPageCards,
  pageCardSuperseded,
  pageLinksAsTitles,
  pageReply,
  pageReplyTargetId,
  uniquePages,
} from './pageCards';
