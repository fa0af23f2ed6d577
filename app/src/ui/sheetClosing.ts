import { createContext, useContext } from 'react';

/** Has the sheet around slide down, which then tells that it is closed. */
export const SlideDownContext = createContext<(() => void) | null>(null);

/** What a button within a sheet does to close it. Where nothing can slide down, it is left out at once. */
export const useCloseSheet = (leaveOut: () => void): (() => void) =>
  useContext(SlideDownContext) ?? leaveOut;
