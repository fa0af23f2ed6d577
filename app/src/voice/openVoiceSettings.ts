import { router } from 'expo-router';

/** All settings screens are one route of the outer stack, with different `screen` parameters. */
const pageId = (route: string, { screen = '' }: { screen?: unknown }) => `${route}/${screen}`;

/** Adds the screen to the history only once, since users open it repeatedly during a call. */
export const openVoiceSettings = (): void => router.push('/voice', { dangerouslySingular: pageId });
