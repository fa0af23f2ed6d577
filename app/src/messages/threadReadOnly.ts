import { createContext, useContext } from 'react';

/** True within messages that can only be read: their cards offer nothing to do. */
export const ThreadReadOnlyContext = createContext(false);

export const useThreadReadOnly = (): boolean => useContext(ThreadReadOnlyContext);
