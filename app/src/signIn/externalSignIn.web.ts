/**
 * Replaces the constant in the web build, so `passkeysAvailable` resolves to false.
 */
export const HAS_EXTERNAL_SIGN_IN: boolean = false;
