import { createContext } from 'react';

/**
 * True in what the app draws before it has loaded itself. There nothing moves and icons leave their
 * place empty: the libraries for that, and the font, come later.
 */
export const FirstPictureContext = createContext(false);
