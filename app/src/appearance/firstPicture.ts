import { createContext } from 'react';

/**
 * True for the first screen, which renders before the app has loaded. Animations, icons and their
 * font aren't available there: icons leave their space empty.
 */
export const FirstPictureContext = createContext(false);
