/** Android's screen reader restores its focus by itself. */
export function useReturnedFocus(_path: string): void {}
