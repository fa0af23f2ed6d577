/*
 * Treats the browser's back navigation as the back button, without offering handlers `goOn`.
 */
import { catchBrowserBack } from './browserLeave';

export const subscribeBackButton = (onBack: () => boolean) => catchBrowserBack(() => onBack());
