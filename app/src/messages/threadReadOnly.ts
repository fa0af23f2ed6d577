import { createContext, useContext } from 'react';

/** True within read-only messages, whose cards have no controls. */
export const ThreadReadOnlyContext = createContext(false);

export const useThreadReadOnly = (): boolean => useContext(ThreadReadOnlyContext);
