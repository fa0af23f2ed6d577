/** A phone's screen reader finds its place again by itself. */
export function useReturnedFocus(_path: string): void {}
