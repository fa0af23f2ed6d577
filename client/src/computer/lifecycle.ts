/** How long a computer may take to start, stop or change places. */
export const COMPUTER_LIFECYCLE_TIMEOUT_MS = 120_000;
