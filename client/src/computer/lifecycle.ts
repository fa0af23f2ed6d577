/** Requests that boot, replace or delete a computer take up to minutes. */
export const COMPUTER_LIFECYCLE_TIMEOUT_MS = 120_000;

/** The interval at which the app reports that a running computer is on screen. */
export const COMPUTER_HEARTBEAT_MS = 60_000;
