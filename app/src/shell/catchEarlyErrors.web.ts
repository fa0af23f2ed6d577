// Browsers need no early handler: crash reports listen to the error events. The handler of the
// phone would hide the errors by which a lazy chunk that isn't loaded yet is detected.
export {};
