export { base64OfBytes, bytesOfBase64 } from './base64';
export { newClientId } from './clientId';
export { clockTime, inTwoDigits, playingTime } from './clockTimes';
export { shortenedTextLength, textBoundary, truncatePlainText } from './cutText';
export { formatDollars } from './dollars';
export { fileSizeParts, formatFileSize } from './fileSize';
export { joinWords, UNSPACED } from './joinWords';
export { withLineFeeds } from './lineBreaks';
export {
  type ListSearchOptions,
  type ListSearchResult,
  listSearch,
  MODEL_SEARCH_THRESHOLD,
  matchesSearchQuery,
  searchableText,
  searchWords,
} from './listSearch';
export { literalPattern } from './literalPattern';
export { formatLocalDate, refreshTimeZone } from './localDates';
export { revealOrderControls } from './orderControls';
export { formatActivityRelativeTime } from './relativeTime';
export { scriptJson } from './scriptJson';
export { limitStackedMarks } from './stackedMarks';
export { textDirection } from './textDirection';
export { utf8Length } from './utf8Length';
