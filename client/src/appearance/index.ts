export { BOT_COLORS as botColors } from '@wemblix/schema/shared';
export {
  APPEARANCE_PREFERENCES,
  type AppearancePreference,
  isAppearancePreference,
  normalizeAppearancePreference,
  resolveAppearance,
  UI_APPEARANCE_STORAGE_KEY,
} from './appearancePreference';
export {
  closesSplitPane,
  crossesWindow,
  DIVIDER_GRAB_WIDTH,
  type FoldRegion,
  INBOX_WIDTH_STORAGE_KEY,
  inboxPaneWidth,
  keepsInboxPane,
  type SplitPaneLayout,
  type SplitViewState,
  showsInboxPane,
  splitPaneLayout,
  splitsWindow,
  splitViewState,
  tabletopLayout,
} from './splitPane';
export {
  type Appearance,
  botEyeColor,
  darkTokens,
  fontWeight,
  lightTokens,
  MAX_FONT_SCALE,
  pageIconBars,
  pageTileBars,
  systemGreen,
  type TokenName,
  type Tokens,
  tokens,
  tokensForAppearance,
  typeScale,
} from './tokens';
export { translucentColor, transparentColor } from './translucentColor';
export {
  cssVariableName,
  RADIUS,
  renderTokensCss,
  webDarkOverrides,
  webDarkTokens,
  webLightOverrides,
  webLightTokens,
  webTokensForAppearance,
} from './webTokens';
