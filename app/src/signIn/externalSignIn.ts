/**
 * Whether single sign-on and passkeys are supported. Both need to read and send cookies themselves,
 * which browsers don't allow.
 */
export const HAS_EXTERNAL_SIGN_IN: boolean = true;
