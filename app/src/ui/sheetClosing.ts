import { createContext, useContext } from 'react';

/** Starts the closing animation of the surrounding sheet, which then calls its `onClose`. */
export const SlideDownContext = createContext<(() => void) | null>(null);

/**
 * Returns a function that closes the surrounding sheet: with its animation if it has one, otherwise
 * by `unmount`.
 */
export const useCloseSheet = (unmount: () => void): (() => void) =>
  useContext(SlideDownContext) ?? unmount;
