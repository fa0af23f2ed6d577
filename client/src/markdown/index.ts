export {
  CHAT_DIAGRAM_FONT,
  chatMermaidConfig,
  DIAGRAM_SCRIPT_PATH,
  DIAGRAM_TIMEOUT_MS,
  type DiagramImage,
  type DiagramMessage,
  diagramBootScript,
  diagramDocument,
  diagramScriptUrl,
  isMermaidFence,
  MAX_DIAGRAM_HEIGHT,
  mermaidSvgImage,
  parseDiagramMessage,
} from './diagramPage';
export { closeUnterminatedFence, isProseFence } from './fences';
export { growingMarkdown } from './growingMarkdown';
export {
  type FaviconAnswer,
  holdLinkFavicon,
  linkFavicon,
  linkFaviconKey,
  loadLinkFavicon,
  setLinkFavicon,
  subscribeLinkFavicons,
} from './linkFavicons';
export {
  inlineMarkdownImageSrc,
  linkFaviconOrigin,
  linkLabel,
  linkTarget,
  MENTION_SCHEME,
  markdownLinkDisplayParts,
  markdownLinkNeedsPrompt,
  markdownLinkRequiresConfirmation,
  markdownLinkSite,
  markdownMentionId,
  markdownPageId,
  markRemoteImageLoaded,
  normalizeRemoteImagesPreference,
  REMOTE_IMAGES_STORAGE_KEY,
  type RemoteImage,
  type RemoteImagesPreference,
  remoteImageLoaded,
  remoteImageRenders,
  remoteMarkdownImage,
  sanitizeMarkdownImageUrl,
  sanitizeMarkdownUrl,
  subscribeLoadedImages,
} from './linkRules';
export {
  hostSite,
  normalizedHttpUrl,
  registeredSite,
  registrableDomain,
  sitesInText,
  urlSite,
  webUrl,
} from './linkSites';
export {
  createMarkdownReader,
  markdownCodeBlocks,
  markdownTree,
  withoutLastBreak,
} from './markdownParser';
export {
  cellPlainText,
  colouredBlocks,
  isRenderable,
  type MarkdownKind,
  type MarkdownNode,
  withCursor,
} from './markdownTree';
export {
  composerMentionSpans,
  type LinkedBot,
  type LinkPart,
  linkifyExplicitUrls,
  type MentionedBot,
  type MentionRun,
  type MentionSpan,
  mentionedBots,
  plainTextLinkParts,
  splitMentionText,
  textWithMentions,
  type UserMentionTarget,
  userMentionTargets,
  withBlockMentions,
  withMentions,
} from './mentionLinks';
export { PAGE_ICON } from './pageIcon';
export {
  flattenTableRows,
  plainTextFromMarkdown,
  stripUnderscoreEmphasis,
  truncatedPlainText,
} from './plainText';
export {
  contentColumnWidths,
  estimateTextWidth,
  glyphEm,
  MIN_COLUMN_WIDTH,
  steadyColumnWidths,
  tableRowLabel,
  tableRows,
  totalWidth,
} from './tableWidths';
export { visibleTextFromMarkdown } from './visibleText';
