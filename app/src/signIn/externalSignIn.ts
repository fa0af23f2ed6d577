/**
 * Whether this build can sign in through another program. Single sign-on and passkeys take cookies
 * that the app hands on itself, which no page in a browser may do.
 */
export const HAS_EXTERNAL_SIGN_IN: boolean = true;
