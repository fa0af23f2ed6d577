/** A browser has no bars of the system over its page. */
export const SystemBars = (): null => null;

export function showSystemBars(): void {}
