/**
 * Holds the colors and text sizes of the design, with one palette per appearance. The light
 * palette defines the set of names, the dark one has to match it, and a lookup by appearance picks
 * between them. The web palettes are spread from these two objects and written out key by key, so
 * a name added here also becomes a CSS variable. Eight-digit values end in their alpha:
 * '#7676801F' has alpha 1F, 31 of 255 or about 12%.
 */
export const lightTokens = {
  background: '#FCFCFC',
  dialog: '#FFFFFF',
  foreground: '#000000',
  card: '#EFEFEF',
  cardForeground: '#000000',
  popover: '#FFFFFF',
  popoverForeground: '#000000',
  glassFill: '#FFFFFF',
  glassStroke: '#14141416',
  primary: '#000000',
  primaryForeground: '#FFFFFF',
  secondary: '#7676801F',
  secondaryForeground: '#000000',
  chatUser: '#0B0B0B',
  chatUserForeground: '#FFFFFF',
  muted: '#F2F2F1',
  mutedForeground: '#3C3C43B3',
  faintForeground: '#3C3C4394',
  accent: '#78788029',
  accentForeground: '#000000',
  destructive: '#CE2C31',
  destructiveFill: '#E5484D',
  destructiveForeground: '#FFFFFF',
  border: '#14141414',
  input: '#3C3C434A',
  ring: '#6C6C70',
  sidebar: '#F7F7F7',
  sidebarForeground: '#000000',
  sidebarBorder: '#14141414',
  sidebarAccent: '#FFFFFF',
  sidebarAccentForeground: '#000000',
  link: '#0C64C1',
  faviconPlate: '#FFFFFF',
  success: '#007041',
  warning: '#885A07',
  statusWorking: '#0C64C1',
  unread: '#006CEB',
  workingDot: '#3FA266',
  overlay: 'rgba(0, 0, 0, 0.19)',
  scrollbar: '#C8C8C4',
  scrollbarHover: '#A8A8A4',
  pageIconSheet: '#E8E8EA',
  pageIconEdge: '#D6D6DA',
  pageIconFold: '#D0D0D4',
  pageIconLine: '#8E8E93',
  pageIconLineSoft: '#A1A1A6',
  pageTile: '#ECECEE',
  pageTileEdge: '#DADADD',
  pageTileLine: '#A1A1A6',
};
/**
 * Derived from the light palette, so a new color starts there.
 */
export type TokenName = keyof typeof lightTokens;
export type Tokens = Record<TokenName, string>;

/**
 * The `Tokens` annotation makes the compiler reject a name that is missing here or that the light
 * palette lacks.
 */
export const darkTokens: Tokens = {
  background: '#141414',
  dialog: '#1E1E1E',
  foreground: '#FFFFFF',
  card: '#202020',
  cardForeground: '#FFFFFF',
  popover: '#202020',
  popoverForeground: '#FFFFFF',
  glassFill: '#2C2C2E',
  glassStroke: '#FCFCFC26',
  primary: '#FFFFFF',
  primaryForeground: '#000000',
  secondary: '#7676803D',
  secondaryForeground: '#FFFFFF',
  chatUser: '#5C5C5C',
  chatUserForeground: '#FFFFFF',
  muted: '#202020',
  mutedForeground: '#EBEBF599',
  faintForeground: '#EBEBF573',
  accent: '#78788052',
  accentForeground: '#FFFFFF',
  destructive: '#FF9592',
  destructiveFill: '#E5484D',
  destructiveForeground: '#FFFFFF',
  border: '#FCFCFC14',
  input: '#54545899',
  ring: '#3B82F6',
  sidebar: '#1E1E1E',
  sidebarForeground: '#FFFFFF',
  sidebarBorder: '#FCFCFC14',
  sidebarAccent: '#2B2B2E',
  sidebarAccentForeground: '#FFFFFF',
  link: '#459FFE',
  faviconPlate: '#FFFFFF',
  success: '#3FA266',
  warning: '#DB941E',
  statusWorking: '#459FFE',
  unread: '#006CEB',
  workingDot: '#3FA266',
  overlay: 'rgba(0, 0, 0, 0.28)',
  scrollbar: '#1E2026',
  scrollbarHover: '#2E313A',
  pageIconSheet: '#2C2C2E',
  pageIconEdge: '#363638',
  pageIconFold: '#3C3C3E',
  pageIconLine: '#6F6F71',
  pageIconLineSoft: '#616163',
  pageTile: '#343434',
  pageTileEdge: '#414141',
  pageTileLine: '#626262',
};
/**
 * The same object as `darkTokens`, not a copy, and it doesn't follow the appearance.
 */
export const tokens = darkTokens;

export type Appearance = 'light' | 'dark';

/**
 * Only the exact string 'light' selects the light palette. Anything else, even an unresolved
 * 'system', gets the dark one, so resolve a preference first.
 */
export const tokensForAppearance = (appearance: string): Tokens =>
  appearance === 'light' ? lightTokens : darkTokens;

export const fontWeight = { regular: '400', medium: '500', semibold: '600' } as const;

/**
 * `body.fontSize` also sets the limit below: 23 / 17 is about 1.35, which takes a 14-point caption
 * to about 19 at most. Changing the body size therefore moves the limit for every style that is
 * scaled by it.
 */
export const typeScale = {
  title: { fontSize: 22, lineHeight: 26, fontWeight: fontWeight.semibold },
  headline: { fontSize: 19, lineHeight: 23, fontWeight: fontWeight.semibold },
  cardTitle: { fontSize: 17, lineHeight: 22, fontWeight: fontWeight.medium },
  body: { fontSize: 17, lineHeight: 22 },
  secondary: { fontSize: 15, lineHeight: 19 },
  caption: { fontSize: 14, lineHeight: 18 },
  footnote: { fontSize: 12, lineHeight: 16 },
} as const;

/** The maximum font scale: body text grows to 23 points. */
export const MAX_FONT_SCALE = 23 / typeScale.body.fontSize;

/**
 * Kept outside the palettes, so these bars look the same in light and dark and get no CSS
 * variable.
 */
export const pageIconBars = ['#489D61', '#E7712E', '#BC3B3D', '#3E82F3'] as const;
export const pageTileBars = ['#5AC078', '#E9993A', '#E87031', '#3E82F4'] as const;

export const botEyeColor = '#101014';

/** The color of the system's own switches. */
export const systemGreen = (appearance: string) => (appearance === 'dark' ? '#30D158' : '#34C759');
