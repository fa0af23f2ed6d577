/** Browsers have no system bars. */
export const SystemBars = (): null => null;

export function showSystemBars(): void {}

export const NavigationBarScrim = (): null => null;
