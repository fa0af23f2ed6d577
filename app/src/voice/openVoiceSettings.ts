import { router } from 'expo-router';

/** All settings are one route to the outer stack: what tells them apart is the screen within. */
const pageId = (route: string, { screen = '' }: { screen?: unknown }) => `${route}/${screen}`;

/** From a call the user comes here again and again: the way back holds the page once. */
export const openVoiceSettings = (): void => router.push('/voice', { dangerouslySingular: pageId });
