import { router } from 'expo-router';

import { hasUnsavedWork } from '../ui/unsavedWork';

/** All settings screens are one route of the outer stack, with different `screen` parameters. */
const pageId = (route: string, { screen = '' }: { screen?: unknown }) => `${route}/${screen}`;

/**
 * Adds the screen to the history only once, since users open it repeatedly during a call. If it is
 * open beneath another screen, it closes there, unless that could lose unsaved changes.
 */
export const openVoiceSettings = (): void =>
  router.navigate('/voice', { dangerouslySingular: hasUnsavedWork() ? undefined : pageId });
