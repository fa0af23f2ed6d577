export {
  dedupeSearchHits,
  escapeJsonSearchWildcards,
  escapeSearchWildcards,
  extractLinksFromText,
  searchHitListKey,
  searchHitThreadTarget,
  snippetAroundMatch,
} from './searchMatches';
export {
  mobileSearchDestination,
  type SearchDestination,
  type SearchRow,
  searchHitMessageId,
  searchHitPreview,
  searchHitRowPreview,
  searchKindLabel,
  searchSheetRows,
} from './searchRows';
