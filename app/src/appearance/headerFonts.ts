import { DarkTheme } from 'expo-router';

/** In what the titles and links of headers are set. */
export const headerFonts = DarkTheme.fonts;
