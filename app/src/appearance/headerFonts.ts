/*
 * Takes the header fonts from the router's dark theme unchanged.
 */
import { DarkTheme } from 'expo-router';

export const headerFonts = DarkTheme.fonts;
