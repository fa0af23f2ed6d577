import { allowScreenCaptureAsync, preventScreenCaptureAsync } from 'expo-screen-capture';

/**
 * Keeps the app out of screenshots and of the pictures in the list of recent apps. A dialog takes this
 * over from the app's window when it opens: so wait for it first.
 */
export const keepOutOfPictures = (): Promise<void> => preventScreenCaptureAsync();

/** Without a window, there is nothing left to allow. */
export const allowPictures = (): void => void allowScreenCaptureAsync().catch(() => {});
