import { allowScreenCaptureAsync, preventScreenCaptureAsync } from 'expo-screen-capture';

/**
 * Blocks screenshots and hides the app in the list of recent apps. Await it before opening a
 * dialog, which copies the setting from the app's window when it opens.
 */
export const keepOutOfPictures = (): Promise<void> => preventScreenCaptureAsync();

/** Rejects if there is no window, when there is nothing to reset. */
export const allowPictures = (): void => void allowScreenCaptureAsync().catch(() => {});
