/** Only a browser has ways out of its own. */
export function useBrowserExits(_isHeld: boolean, _mayLeave: () => Promise<boolean>): void {}
