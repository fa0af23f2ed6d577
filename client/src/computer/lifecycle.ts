/** Starting a computer, and all else that replaces or ends it, takes minutes. */
export const COMPUTER_LIFECYCLE_TIMEOUT_MS = 120_000;

/** How often the user's screen says that a running computer is still looked at. */
export const COMPUTER_HEARTBEAT_MS = 60_000;
