/** A browser goes back by itself. */
export function useBackPress(_onBack: () => boolean): void {}
